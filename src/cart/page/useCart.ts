import { create } from 'zustand'
import { shallow } from 'zustand/shallow'
import { dutyFeeSku } from '../../catalog/houseArticles'
import { type ProductBundle, priceFor } from '../../catalog/ProductBundle'
import { productOnSale } from '../../catalog/page/useCatalogue'
import { roundTo3Decimals } from '../../common/quantities'
import type { CoverageOptions } from '../../customers/CoverageOptions'
import { counterCode } from '../../customers/listedCustomers'
import { host } from '../../link/page/host'
import { pageId } from '../../link/page/pageId'
import { pageStorage } from '../../link/page/pageStorage'
import { onChanged } from '../../link/page/queries'
import type { PrescriptionDraft } from '../../pharmacy/PrescriptionDraft'
import type { ActiveDiningOrder } from '../../restaurant/ActiveDiningOrder'
import {
  type Cart,
  type CartLine,
  cartSubtotal,
  emptyCart,
  isSameArticle,
  type Patient,
  patientOf,
  promotionItems,
} from '../Cart'
import { cartJson, readCartJson, type StoredCart } from '../cartJson'
import type { KeptCart } from '../mergeCarts'
import { validatePromoCode } from '../validatePromoCode'
import { useIsPaying } from './useIsPaying'

/**
 * The sale being built on this page. Only the operations below change it, each the cart of that moment: a copy that
 * was kept over a question may be out of date. It survives a reload.
 */
export const useCart = create<Cart>(() => storedCart() ?? emptyCart(crypto.randomUUID()))

const change = (changes: Partial<Cart>) => useCart.setState(changes)

/**
 * With the last article begins a new sale: nothing that was given to one customer goes to the next, nor does the duty
 * fee. A table's order stays open. The prescription goes with the last medicine that takes one, and what was agreed in a
 * quote with its last line.
 */
function changeItems(items: CartLine[], others: Partial<Cart> = {}): void {
  const { items: before, order } = useCart.getState()
  if (!order && items.length < before.length && items.every(({ sku }) => sku === dutyFeeSku)) return clearCart()
  const losesLast = (isMeant: (line: CartLine) => boolean) => before.some(isMeant) && !items.some(isMeant)
  change({
    ...others,
    items,
    ...(losesLast(takesPrescription) ? { prescription: undefined, dispensingAuthorization: undefined } : {}),
    ...(losesLast(isQuoted) ? { ...discount({}), notes: undefined } : {}),
  })
}

const isQuoted = ({ quoteItemId }: CartLine) => quoteItemId !== undefined

const takesPrescription = ({ productId }: CartLine) =>
  (productOnSale(productId)?.pharmacy.medicine?.prescriptionList ?? 'none') !== 'none'

/** Replaces the whole sale; without a key it gets a new one. */
export function setCart(cart: StoredCart): void {
  const { promotions } = useCart.getState()
  useCart.setState({ ...cart, key: cart.key ?? crypto.randomUUID(), promotions }, true)
}

export const clearCart = () => setCart(emptyCart(crypto.randomUUID()))

/** Reads anew which promotions count: they begin and end while the till runs. What can't be read stays as it was. */
export async function loadPromotions(): Promise<void> {
  const promotions = await host.cart.activePromotions().catch(() => undefined)
  const known = JSON.stringify(useCart.getState().promotions)
  // Mostly nothing has: the cart needn't be drawn anew then.
  if (promotions && JSON.stringify(promotions) !== known) change({ promotions })
}

/** Whoever is paying has been told the amount: what has changed meanwhile counts afterwards. */
export const followPromotions = () => !useIsPaying.getState() && loadPromotions()

/**
 * Takes something out of the sale, and gives the way back. All is as before while nothing else has changed; later, only
 * what was taken out comes back. False once this sale is being paid or has gone, or another customer's has begun: there
 * is no way back then.
 */
export function takeOut(remove: () => void): () => boolean {
  const before = useCart.getState()
  remove()
  const after = useCart.getState()
  return () => {
    const now = useCart.getState()
    const isEmptied = after.items.length === 0
    if (now.key !== after.key || useIsPaying.getState() || (isEmptied && now.items.length > 0)) return false
    const { promotions } = now
    if (isEmptied || shallow({ ...after, promotions }, now)) useCart.setState({ ...before, promotions }, true)
    else for (const line of before.items) if (!after.items.includes(line)) addLine(line)
    return true
  }
}

/** In the keeping of this page, in place of the empty cart, until the host has it: a reload in between brings it back. */
let beingPaused: Cart | undefined

/**
 * Puts the sale aside: at once, since a press that came before the answer would be lost with it. False when there was
 * none.
 */
export async function pauseCart(): Promise<boolean> {
  beingPaused = useCart.getState()
  const putBack = takeOut(clearCart)
  try {
    return (await host.cart.holdSale(beingPaused)) !== null
  } catch (error) {
    putBack()
    throw error
  } finally {
    beingPaused = undefined
    keepCart()
  }
}

export interface AddedProduct {
  variantId?: number
  quantity?: number
  /** Otherwise that of the price type. */
  unitPrice?: number
  priceTypeId?: number
  priceTypeName?: string
  notes?: string
  /** What a quote has agreed to, otherwise the product's own. */
  productName?: string
  taxRate?: number
  quoteItemId?: number
  unscanned?: number
}

export function addProduct(bundle: ProductBundle, added: AddedProduct = {}): void {
  if (useCart.getState().items.length === 0) loadPromotions()
  addLine(newLine(bundle, added))
}

/** Joins the line of the same product, variant, price type and note, which keeps its price; its unit is the one of now. */
function addLine(line: CartLine): void {
  const { items } = useCart.getState()
  const { unitSymbol, allowDecimals } = line
  const index = items.findIndex(isSameArticle(line))
  const known = items[index]
  if (!known) changeItems([...items, line])
  else {
    const quantity = roundTo3Decimals(known.quantity + line.quantity)
    changeItems(items.with(index, { ...known, unitSymbol, allowDecimals, quantity }))
  }
}

function newLine(bundle: ProductBundle, added: AddedProduct): CartLine {
  const { product, unit, taxRate, variants } = bundle
  const { variantId, quantity = 1, priceTypeId = 1, priceTypeName = 'Détail', notes } = added
  return {
    productId: product.id,
    variantId,
    categoryId: product.categoryId ?? undefined,
    productName: added.productName ?? product.name,
    variantName: variants.find(({ id }) => id === variantId)?.name,
    sku: product.sku,
    barcode: product.barcode ?? undefined,
    image: product.image ?? undefined,
    quantity,
    sentQuantity: 0,
    unitSymbol: unit?.symbol,
    allowDecimals: unit?.allowDecimals ?? false,
    unitPrice: added.unitPrice ?? priceFor(bundle, priceTypeId),
    taxRate: added.taxRate ?? taxRate?.rate ?? 0,
    priceTypeId,
    priceTypeName,
    notes,
    quoteItemId: added.quoteItemId,
    unscanned: added.unscanned,
  }
}

/** Changes a line as it now is; one that has gone meanwhile stays gone. */
function changeLine(line: CartLine, changed: (now: CartLine) => CartLine | undefined): void {
  const { items } = useCart.getState()
  const index = items.includes(line) ? items.indexOf(line) : items.findIndex(isSameArticle(line))
  const now = items[index]
  if (!now) return
  const next = changed(now)
  changeItems(next ? items.with(index, next) : items.toSpliced(index, 1))
}

/** True for a box that a renewal has put in already: it was taken from the shelf, and isn't another one. */
export function isPutIn(bundle: ProductBundle, added: AddedProduct): boolean {
  const line = useCart.getState().items.find(isSameArticle(newLine(bundle, added)))
  if (!line?.unscanned) return false
  changeLine(line, now => ({ ...now, unscanned: Math.max(0, line.unscanned! - 1) }))
  return true
}

const withQuantity = (quantity: number) => (line: CartLine) => {
  const { sentQuantity, unscanned } = line
  if (quantity <= 0) return undefined
  return {
    ...line,
    quantity,
    sentQuantity: Math.min(sentQuantity, quantity),
    unscanned: unscanned && Math.max(0, unscanned + quantity - line.quantity),
  }
}

export const incrementLine = (line: CartLine) =>
  changeLine(line, now => withQuantity(roundTo3Decimals(now.quantity + 1))(now))

/** The last unit takes the line with it, and so does what is left of one. */
export const decrementLine = (line: CartLine) =>
  changeLine(line, now => withQuantity(now.quantity <= 1 ? 0 : roundTo3Decimals(now.quantity - 1))(now))

export const setLineQuantity = (line: CartLine, quantity: number) => changeLine(line, withQuantity(quantity))

export const removeLine = (line: CartLine) => changeLine(line, withQuantity(0))

export const setLineNote = (line: CartLine, note: string) =>
  changeLine(line, now => ({ ...now, notes: note.trim() || undefined }))

/** What is no longer on sale keeps its price. */
export async function changeLinePriceType(line: CartLine, id: number, name: string): Promise<void> {
  const bundle = await host.catalogue.loadProductBundle(line.productId)
  if (!bundle?.product.isActive) return
  const price = { priceTypeId: id, priceTypeName: name, unitPrice: priceFor(bundle, id) }
  changeLine(line, now => ({ ...now, ...price }))
}

export const setCustomer = (customer?: { id: number; name: string }) =>
  change(forCustomer(customer?.id, customer?.name))

/** The record that stands for nobody is no customer: older sales, quotes and prescriptions may name it. */
async function leaveOutCounter({ customerId }: Cart): Promise<void> {
  if (customerId === undefined) return
  const customer = await host.customers.find(customerId).catch(() => undefined)
  if (customer?.code === counterCode && useCart.getState().customerId === customerId) setCustomer()
}

/** For whom another sale was, with the insurance that was decided for them, and what their prescription names. */
export function setCustomerOf({ customerId, customerName, patient, coverage, otherCovers, prescription }: Cart): void {
  const isServed = prescription && !prescription.exempted && useCart.getState().items.some(takesPrescription)
  change({ customerId, customerName, patient, coverage, otherCovers, ...(isServed ? { prescription } : {}) })
}

/** They pay or owe the sale, no more: insurance and prescription stay those of its patient. */
export const setPayer = (customer: { id: number; name: string } | undefined, patient: Patient) =>
  change({ customerId: customer?.id, customerName: customer?.name, patient })

/** The sale is then theirs too, and the prescription goes on naming its patient. */
export function insureByPayer(coverage: CoverageOptions): void {
  const { prescription } = useCart.getState()
  change({ patient: undefined, coverage, prescription: prescription && { ...prescription, isForCustomer: false } })
}

/**
 * What changes with whom the sale is for. Insurance stays with whom it was decided for, and counts again when they are
 * chosen again; the patient is the customer unless another name was typed.
 */
function forCustomer(customerId?: number, customerName?: string): Partial<Cart> {
  const cart = useCart.getState()
  const { coverage, otherCovers, prescription, dispensingAuthorization } = cart
  const covers = new Map(otherCovers)
  const { id: before } = patientOf(cart)
  if (before !== undefined && coverage) covers.set(before, coverage)
  const own = customerId === undefined ? undefined : covers.get(customerId)
  if (customerId !== undefined) covers.delete(customerId)
  const served = prescription?.isForCustomer ? { ...prescription, patientName: customerName ?? '' } : prescription
  return {
    customerId,
    customerName,
    patient: undefined,
    coverage: own,
    otherCovers: covers,
    prescription: served,
    // It was given for the patient whose name was read.
    dispensingAuthorization: served?.patientName === prescription?.patientName ? dispensingAuthorization : undefined,
  }
}

type Discount = { percent?: number; amount?: number }

export const setDiscount = (given: Discount) => change(discount(given))

/** A percentage or an amount, never both; without either, none. */
const discount = ({ percent = 0, amount = 0 }: Discount) => ({
  discountPercent: Math.max(0, percent),
  discountAmount: percent > 0 ? 0 : Math.max(0, amount),
  discountedSubtotal: percent > 0 || amount <= 0 ? undefined : cartSubtotal(useCart.getState()),
})

/** Gives the reason of a refusal, which leaves the code before in place. Without a code, none counts any more. */
export function applyPromoCode(text = ''): string | undefined {
  const cart = useCart.getState()
  const promoCode = text.trim().toUpperCase() || undefined
  const refusal = promoCode && validatePromoCode(cart.promotions, promotionItems(cart, promoCode), promoCode)
  if (!refusal) change({ promoCode })
  return refusal
}

export const setNotes = (notes: string) => change({ notes: notes || undefined })

export const setCoverage = (coverage?: CoverageOptions) =>
  change({ coverage: coverage && coverage.vouchers.size > 0 ? coverage : undefined })

/** What was authorised for another prescription doesn't hold for this one. */
export const setPrescription = (prescription: PrescriptionDraft) =>
  change({ prescription, dispensingAuthorization: undefined })

export const setDispensingAuthorization = (dispensingAuthorization: string) => change({ dispensingAuthorization })

export const setAllergyOverride = (allergyOverrideKey: string) => change({ allergyOverrideKey })

/** As the host has the order that the cart belongs to. A line that is as before stays the one that somebody may be changing. */
export function setOrder(order: ActiveDiningOrder, { items, ...header }: Omit<KeptCart, 'key'>): void {
  const before = useCart.getState().items
  const isAsBefore = (line: CartLine) => (known: CartLine) =>
    isSameArticle(line)(known) && line.quantity === known.quantity && line.sentQuantity === known.sentQuantity
  const { customerId, customerName } = header
  const isAnother = customerId !== useCart.getState().customerId
  changeItems(
    items.map(line => before.find(isAsBefore(line)) ?? line),
    { ...header, ...(isAnother && forCustomer(customerId, customerName)), order },
  )
}

/** False when the text is none of a paused sale: the cart is then as before. */
export function restoreFromJson(text: string): boolean {
  const cart = readCartJson(text)
  if (cart) setCart(cart)
  return cart !== undefined
}

/** A duplicated tab has another page id, so it starts with an empty cart. */
function place(): string {
  return `cart ${pageId()}`
}

function keepCart(): void {
  const cart = beingPaused ?? useCart.getState()
  const { allergyOverrideKey, dispensingAuthorization, order } = cart
  const answers = { allergyOverrideKey, dispensingAuthorization, order }
  pageStorage.setItem(place(), JSON.stringify({ cart: cartJson(cart), answers }))
}

useCart.subscribe(keepCart)
useCart.subscribe(tellOfCart)
useCart.subscribe((cart, before) => {
  if (cart.customerId !== before.customerId) leaveOutCounter(cart)
})

/** Whether there is anything in it that belongs to somebody. */
export const isBegun = ({ items, customerId }: Cart) => items.length > 0 || customerId !== undefined

let toldKey: string | undefined

/** With the first thing in it the host hears of the cart, and knows whose it is when the page no longer does. */
async function tellOfCart(cart: Cart): Promise<void> {
  const { key } = cart
  if (key === toldKey || !isBegun(cart)) return
  toldKey = key
  try {
    await host.cart.colleagueOf(key)
  } catch {
    toldKey = undefined
  }
}

function storedCart(): Cart | undefined {
  const stored = JSON.parse(pageStorage.getItem(place()) ?? 'null')
  const cart = stored && readCartJson(stored.cart)
  return cart && { ...emptyCart(cart.key), ...cart, ...stored.answers }
}

leaveOutCounter(useCart.getState())
loadPromotions()
onChanged(topic => topic === 'promotions' && followPromotions())
useIsPaying.subscribe(isPaying => {
  if (!isPaying) loadPromotions()
})
