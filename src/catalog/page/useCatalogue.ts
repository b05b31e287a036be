import { useCallback, useMemo } from 'react'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { useAuth } from '../../auth/page/useAuth'
import type { Category, PriceType, TaxRate, Unit } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { onReturn } from '../../link/page/openLink'
import { onChanged } from '../../link/page/queries'
import { type CatalogueLookups, type CatalogueRows, productBundles } from '../CatalogueRows'
import type { ProductBundle } from '../ProductBundle'
import { inSellingOrder, type ListedProduct, listedProduct, sellingSearch } from '../sellingList'
import { isRunningOut } from '../stockLevel'
import { useProductSearch } from './useProductSearch'

export interface Catalogue {
  /** Until then only the first products of each list are here. */
  isComplete: boolean
  /** Why it could not be read. */
  error?: Error
  lookups: CatalogueLookups
  inSellingOrder: ListedProduct[]
  byName: ListedProduct[]
  runningOutCount: number
}

/** This page's copy of every product on sale, kept up to date with what the host says has changed. */
export const useCatalogue = create<Catalogue>(() => ({
  isComplete: false,
  lookups: { categories: [], units: [], taxRates: [], priceTypes: [] },
  inSellingOrder: [],
  byName: [],
  runningOutCount: 0,
}))

/** By id. It changes with the lists, and is too long to be copied for each product sold. */
const products = new Map<number, ListedProduct>()
const idsByBarcode = new Map<string, number>()

/** None when the product is unknown, inactive or deleted. */
export const productOnSale = (id: number): ProductBundle | undefined => products.get(id)?.bundle

export function productWithBarcode(barcode: string): ProductBundle | undefined {
  const found = productOnSale(idsByBarcode.get(barcode) ?? 0)
  return found?.product.barcode === barcode ? found : undefined
}

/** Of those that share a code, which older files have, the first counts, as on the host. */
function keep(product: ListedProduct): void {
  const { id, barcode } = product.bundle.product
  products.set(id, product)
  if (barcode && (productWithBarcode(barcode)?.product.id ?? id) >= id) idsByBarcode.set(barcode, id)
}

/** Those of these products that are on sale. */
export function useProducts(ids: number[]): ProductBundle[] {
  return useCatalogue(useShallow(() => ids.flatMap(id => products.get(id)?.bundle ?? [])))
}

/** Gives what the till lists for a search, within a category if there is one. */
export function useCatalogueSearch(categoryId: number | null): (search: string) => ListedProduct[] {
  const catalogue = useCatalogue(({ inSellingOrder }) => inSellingOrder)
  const listed = useMemo(
    () =>
      categoryId === null ? catalogue : catalogue.filter(({ bundle }) => bundle.product.categoryId === categoryId),
    [catalogue, categoryId],
  )
  const find = useProductSearch(listed)
  return useCallback(search => (search.trim() ? sellingSearch(find, search) : listed), [listed, find])
}

export const useRunningOutCount = () =>
  useCatalogue(({ isComplete, runningOutCount }) => (isComplete ? runningOutCount : 0))

/** Those that a product can be given, in their order. */
export function useCategories(): Category[] {
  const { categories } = useCatalogue(({ lookups }) => lookups)
  return useMemo(
    () =>
      categories
        .filter(category => category.isActive && !category.deletedAt)
        .sort((a, b) => a.sortOrder - b.sortOrder || byText(a.name, b.name)),
    [categories],
  )
}

/** The category that a list is narrowed to: none once it has been deleted, since nothing is left in it. */
export function useChosenCategory(id: number | null): number | null {
  return useCategories().some(category => category.id === id) ? id : null
}

export function useUnits(): Unit[] {
  const { units } = useCatalogue(({ lookups }) => lookups)
  return useMemo(() => units.toSorted((a, b) => byText(a.name, b.name)), [units])
}

export function useTaxRates(): TaxRate[] {
  const { taxRates } = useCatalogue(({ lookups }) => lookups)
  return useMemo(() => taxRates.filter(rate => rate.isActive), [taxRates])
}

export function usePriceTypes(): PriceType[] {
  const { priceTypes } = useCatalogue(({ lookups }) => lookups)
  return useMemo(() => priceTypes.filter(type => type.isActive).sort((a, b) => a.sortOrder - b.sortOrder), [priceTypes])
}

/** One thing after another: what changes while the catalogue is being read is read again afterwards. */
let reading = Promise.resolve()

useAuth.subscribe(({ user, permissions }, before) => {
  const seesSame = permissions.allows('products.cost') === before.permissions.allows('products.cost')
  if (user && !(user.id === before.user?.id && seesSame)) readCatalogue()
})
onReturn(readCatalogue)
onChanged((topic, ids = []) => {
  if (topic === 'catalogue' || topic === 'lots' || topic === 'reviews') readProducts(ids)
  else if (topic === 'categories') readLookups()
})
readCatalogue()

/** Reads everything anew. What is here stays until all of it has come. */
export function readCatalogue(): void {
  read(async () => {
    const { lookups, products } = await host.catalogue.opening()
    if (!useCatalogue.getState().isComplete) show(lookups, listed(products, lookups), false)
    const all: ListedProduct[] = []
    let next = host.catalogue.productsAfter(0)
    for (let last: number | null = 0; last !== null; ) {
      const portion = await next
      last = portion.last
      // The host reads on while these are being listed.
      if (last !== null) next = host.catalogue.productsAfter(last)
      all.push(...listed(portion.products, lookups))
    }
    show(lookups, all, true)
  })
}

/** Beyond this many, reading everything is quicker. */
const mostReadAlone = 1000

const outdated = new Set<number>()

/** One sale tells of a product's stock and of its lots: it is read once. */
function readProducts(ids: number[]): void {
  for (const id of ids) outdated.add(id)
  read(async () => {
    const ids = [...outdated]
    outdated.clear()
    if (ids.length === 0) return
    if (ids.length > mostReadAlone) return readCatalogue()
    const rows = await host.catalogue.productsWithUnits(ids)
    replaceProducts(ids, listed(rows, useCatalogue.getState().lookups))
  })
}

/** Products carry their category, unit and tax with them, and may have come before these. */
function readLookups(): void {
  read(async () => {
    const { lookups: before } = useCatalogue.getState()
    const lookups = await host.catalogue.lookups()
    useCatalogue.setState({ lookups })
    const categories = changedRows(before.categories, lookups.categories)
    const units = changedRows(before.units, lookups.units)
    const taxRates = changedRows(before.taxRates, lookups.taxRates)
    const renewed = new Map<ListedProduct, ListedProduct>()
    for (const [id, product] of products) {
      const { bundle } = product
      const category = categories.get(bundle.product.categoryId)
      const unit = units.get(bundle.product.unitId)
      const taxRate = taxRates.get(bundle.product.taxRateId)
      if (!category && !unit && !taxRate) continue
      const next = {
        ...product,
        bundle: {
          ...bundle,
          category: category ?? bundle.category,
          unit: unit ?? bundle.unit,
          taxRate: taxRate ?? bundle.taxRate,
        },
      }
      products.set(id, next)
      renewed.set(product, next)
    }
    if (renewed.size === 0) return
    // In the same places: no list is sorted by any of them.
    const renew = (list: ListedProduct[]) => list.map(product => renewed.get(product) ?? product)
    useCatalogue.setState(({ inSellingOrder, byName }) => ({
      inSellingOrder: renew(inSellingOrder),
      byName: renew(byName),
    }))
  })
}

function changedRows<Row extends { id: number }>(before: Row[], now: Row[]): Map<number | null, Row> {
  const known = new Set(before.map(row => JSON.stringify(row)))
  return new Map(now.filter(row => !known.has(JSON.stringify(row))).map(row => [row.id, row]))
}

/** Takes those with these ids out, and puts what has been read in their place. */
function replaceProducts(ids: number[], changed: ListedProduct[]): void {
  const old = new Set([...ids, ...changed.map(idOf)].flatMap(id => products.get(id) ?? []))
  for (const id of ids) products.delete(id)
  for (const product of changed) keep(product)
  const { inSellingOrder: selling, byName, runningOutCount } = useCatalogue.getState()
  useCatalogue.setState({
    inSellingOrder: replaced(selling, old, changed, inSellingOrder),
    byName: replaced(byName, old, changed, inNameOrder),
    runningOutCount: runningOutCount - countRunningOut([...old]) + countRunningOut(changed),
  })
}

const countRunningOut = (products: ListedProduct[]) => products.filter(({ bundle }) => isRunningOut(bundle)).length

/** A sorted list stays sorted: going through all of it for each product sold would take longer than the sale. */
function replaced(
  list: ListedProduct[],
  old: Set<ListedProduct>,
  changed: ListedProduct[],
  compare: (a: ListedProduct, b: ListedProduct) => number,
): ListedProduct[] {
  const copy = [...list]
  for (const product of old) copy.splice(copy.indexOf(product), 1)
  for (const product of changed) copy.splice(placeIn(copy, product, compare), 0, product)
  return copy
}

function placeIn<Item>(sorted: Item[], item: Item, compare: (a: Item, b: Item) => number): number {
  let [from, to] = [0, sorted.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (compare(sorted[middle]!, item) < 0) from = middle + 1
    else to = middle
  }
  return from
}

function read(work: () => Promise<void>): void {
  reading = reading.then(async () => {
    // The next sign-in reads everything, and so does a link that is back.
    if (!useAuth.getState().user) return
    await work().catch(error => error.name !== 'LinkLost' && useCatalogue.setState({ error }))
  })
}

function listed(rows: CatalogueRows, lookups: CatalogueLookups): ListedProduct[] {
  return productBundles(rows, lookups).map(listedProduct)
}

function show(lookups: CatalogueLookups, all: ListedProduct[], isComplete: boolean): void {
  products.clear()
  for (const product of all) keep(product)
  useCatalogue.setState({
    isComplete,
    error: undefined,
    lookups,
    inSellingOrder: all.toSorted(inSellingOrder),
    byName: all.toSorted(inNameOrder),
    runningOutCount: countRunningOut(all),
  })
}

const idOf = ({ bundle }: ListedProduct) => bundle.product.id

function inNameOrder(a: ListedProduct, b: ListedProduct): number {
  return byText(a.bundle.product.name, b.bundle.product.name)
}

/** By character code, as the database sorts. */
function byText(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0
}
