import { and, desc, eq, gte, isNull, lt, ne, notInArray, type SQL, sql } from 'drizzle-orm'
import { firstFree } from '../../common/firstFree'
import { globPattern } from '../../common/foldSearchText'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { queueRowDelete, queueRowInsert, queueRowUpdate } from '../../data/db/syncQueue'
import {
  type Product,
  ProductPacksTable,
  type ProductPrice,
  ProductPricesTable,
  type ProductsCompanion,
  ProductsTable,
  StockTable,
} from '../../data/db/tables'
import { isCalled, plainName } from '../../stock/isCalled'
import { dutyFeeSku, type HouseService, houseServiceSkus } from '../houseArticles'
import { formatInternalBarcode, internalBarcodeNumber, lastInternalNumber } from '../internalBarcode'
import { longestSku } from '../ProductDraft'

/** The rows of products and their prices. */
export class ProductRepository {
  constructor(private readonly db: AppDatabase) {}

  insertProduct(values: typeof ProductsTable.$inferInsert): number {
    const id = this.db.insert(ProductsTable, values)
    queueRowInsert(this.db, 'products', id)
    return id
  }

  /** The product of a service. It is inactive, so that nobody sells it by itself. */
  houseServiceId(service: HouseService): number {
    return this.findBySku(service.sku)?.id ?? this.insertProduct({ ...service, isActive: false, trackStock: false })
  }

  /** False when there is no such product. */
  updateProduct(id: number, changes: ProductsCompanion): boolean {
    if (this.db.update(ProductsTable, changes, eq(ProductsTable.id, id)) === 0) return false
    queueRowUpdate(this.db, 'products', id)
    return true
  }

  /** The product leaves the catalogue; its prices, its stock and its past stay. */
  deleteProduct(id: number): boolean {
    if (!this.updateProduct(id, { isActive: false, deletedAt: new Date() })) return false
    queueRowDelete(this.db, 'products', id)
    return true
  }

  setPrice(productId: number, priceTypeId: number, price: number): void {
    const row = this.priceRowOf(productId, priceTypeId)
    if (row) this.db.update(ProductPricesTable, { price, updatedAt: new Date() }, eq(ProductPricesTable.id, row.id))
    else this.db.insert(ProductPricesTable, { productId, priceTypeId, price, variantId: null })
    queueRowUpdate(this.db, 'products', productId)
  }

  removePrice(productId: number, priceTypeId: number): void {
    this.db.delete(ProductPricesTable, isPriceOf(productId, priceTypeId))
    queueRowUpdate(this.db, 'products', productId)
  }

  /** As it is written down: a product without one sells at its usual price. */
  retailPriceOf(productId: number): number | undefined {
    return this.priceRowOf(productId, 1)?.price
  }

  /** Without those of its variants. */
  pricesOf(productId: number): Pick<ProductPrice, 'priceTypeId' | 'price'>[] {
    const { productId: product, priceTypeId, price, variantId, id } = ProductPricesTable
    return this.db
      .select({ priceTypeId, price })
      .from(ProductPricesTable)
      .where(and(eq(product, productId), isNull(variantId)))
      .orderBy(id)
      .all()
  }

  /** Deleted products are found too. */
  productRowById(id: number): Product | undefined {
    return this.db.select().from(ProductsTable).where(eq(ProductsTable.id, id)).get()
  }

  productRowsById(ids: number[]): Map<number, Product> {
    const rows = this.db
      .select()
      .from(ProductsTable)
      .where(sql`${ProductsTable.id} ${amongIds(ids)}`)
      .all()
    return new Map(rows.map(row => [row.id, row]))
  }

  findLiveProduct(id: number): Product | undefined {
    return this.liveProduct(eq(ProductsTable.id, id))
  }

  /** The code is compared as it is: give it through `normalizeScanCode`. */
  findByBarcode(code: string, exceptId = 0): Product | undefined {
    return this.liveProduct(and(eq(ProductsTable.barcode, code), ne(ProductsTable.id, exceptId)))
  }

  /** By barcode, else by SKU in any case. An inactive product is found when no active one has the code. */
  findByCode(code: string): Product | undefined {
    return (
      this.liveProduct(eq(ProductsTable.barcode, code)) ??
      this.liveProduct(sql`lower(${ProductsTable.sku}) = lower(${code})`)
    )
  }

  /** By barcode, else by SKU, each as it is written. */
  findByCodes({ barcode, sku }: { barcode?: string; sku?: string }): Product | undefined {
    const sameBarcode = barcode ? this.findByBarcode(barcode) : undefined
    return sameBarcode ?? (sku ? this.liveProduct(eq(ProductsTable.sku, sku)) : undefined)
  }

  /** The one article of exactly this name, barcode or SKU; none when several are called so. */
  findCalled(text: string): Product | undefined {
    const { name, sku, barcode, isActive, deletedAt } = ProductsTable
    const texts = sql`replace(${name} || ' ' || ${sku} || ' ' || coalesce(${barcode}, ''), ' ', '')`
    const alike = this.db
      .select()
      .from(ProductsTable)
      .where(and(eq(isActive, true), isNull(deletedAt), sql`${texts} glob ${globPattern(plainName(text))}`))
      .all()
    const called = alike.filter(product => isCalled(product, text))
    return called.length === 1 ? called[0] : undefined
  }

  /** Deleted products keep their SKU, so they are found too. */
  findBySku(sku: string): Product | undefined {
    return this.db.select().from(ProductsTable).where(eq(ProductsTable.sku, sku)).get()
  }

  /** By the portal's own id. Deleted products keep theirs, so they are found too. */
  findByRemoteId(remoteId: string): Product | undefined {
    return this.db.select().from(ProductsTable).where(eq(ProductsTable.remoteId, remoteId)).get()
  }

  /** The last digits of the time come back every 28 hours, so they may be taken. */
  newSku(): string {
    const sku = `PRD${String(Date.now()).slice(5)}`
    return firstFree(sku, longestSku, candidate => this.findBySku(candidate) !== undefined)
  }

  /** For articles that come without a barcode. Those of deleted products aren't given again. */
  nextInternalBarcode(): string {
    return this.internalBarcodes(1)[0]!
  }

  /** These follow the highest in use; beyond the last number, those that are still free. */
  private internalBarcodes(count: number): string[] {
    const { barcode } = ProductsTable
    const rows = this.db
      .select({ barcode })
      .from(ProductsTable)
      .where(and(gte(barcode, '200'), lt(barcode, '201')))
      .all()
    const taken = new Set(rows.map(row => internalBarcodeNumber(row.barcode!) ?? 0))
    const codes: string[] = []
    let number = [...taken].reduce((highest, number) => Math.max(highest, number), 0)
    while (codes.length < count) {
      number = number < lastInternalNumber ? number + 1 : 1
      if (!taken.has(number)) codes.push(formatInternalBarcode(number))
    }
    return codes
  }

  /** To those of these products that have none. Answers how many there were. */
  assignInternalBarcodes(ids: number[]): number {
    const { id, barcode, deletedAt } = ProductsTable
    const rows = this.db
      .select({ id })
      .from(ProductsTable)
      .where(and(sql`${id} ${amongIds(ids)}`, isNull(deletedAt), sql`trim(coalesce(${barcode}, '')) = ''`))
      .orderBy(id)
      .all()
    const codes = this.internalBarcodes(rows.length)
    for (const [index, row] of rows.entries())
      this.updateProduct(row.id, { barcode: codes[index], updatedAt: new Date() })
    return rows.length
  }

  /** To be ordered: `isRunningOut`, as the database tells it. The first few, each with how many there are in all. */
  lowStockProducts(most: number): { name: string; count: number }[] {
    return this.db.all(sql`
      select name, count(*) over () as count from ${ProductsTable}
      where is_active and track_stock and deleted_at is null
        and id not in (select product_id from ${ProductPacksTable})
        and coalesce((select sum(quantity) from ${StockTable} where product_id = ${ProductsTable.id}), 0)
          <= low_stock_threshold
      order by id limit ${most}`)
  }

  inactiveProducts(): Pick<Product, 'id' | 'name' | 'sku'>[] {
    const { id, name, sku, isActive, deletedAt } = ProductsTable
    const houseSkus = [dutyFeeSku, ...houseServiceSkus]
    const isInactive = and(eq(isActive, false), isNull(deletedAt), notInArray(sku, houseSkus))
    return this.db.select({ id, name, sku }).from(ProductsTable).where(isInactive).orderBy(name).all()
  }

  private priceRowOf(productId: number, priceTypeId: number): ProductPrice | undefined {
    return this.db.select().from(ProductPricesTable).where(isPriceOf(productId, priceTypeId)).get()
  }

  private liveProduct(condition: SQL | undefined): Product | undefined {
    return this.db
      .select()
      .from(ProductsTable)
      .where(and(condition, isNull(ProductsTable.deletedAt)))
      .orderBy(desc(ProductsTable.isActive))
      .limit(1)
      .get()
  }
}

/** Not of one of its variants. */
function isPriceOf(productId: number, priceTypeId: number): SQL | undefined {
  const table = ProductPricesTable
  return and(eq(table.productId, productId), eq(table.priceTypeId, priceTypeId), isNull(table.variantId))
}
