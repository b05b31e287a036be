/*
 * Takes supplier orders from draft to sent, and on to cancelled or closed. Sending, editing,
 * cancelling and closing first read the order back and refuse, with a message for the user, when
 * its state doesn't allow the step. Customers' requests follow along: creating an order marks
 * those for its products as ordered, while dropping a line, cancelling or closing reopens them.
 * Received quantities are only read here; deliveries are booked in receiveAgainstOrder, whose
 * deliveriesOf tells which purchases brought something of an order.
 */
import { asc, desc, eq, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { freeReference } from '../../data/db/freeReference'
import {
  type Product,
  ProductsTable,
  PurchasesTable,
  type SupplierOrder,
  type SupplierOrderItem,
  SupplierOrderItemsTable,
  SupplierOrdersTable,
  SuppliersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import { OrderedRequests } from '../../stock/host/OrderedRequests'
import {
  isAwaited,
  isUntouched,
  type OrderMessageFacts,
  remainingOf,
  type SupplierOrderWithItems,
} from '../SupplierOrderWithItems'
import { deliveriesOf } from './receiveAgainstOrder'
import { SuppliersRepository } from './SuppliersRepository'

export type OrderLineInput = Pick<SupplierOrderItem, 'productId' | 'productName' | 'quantity' | 'unitCost'>

/**
 * Bounds the list only: an order older than these can still be opened by its id through loadOrder.
 */
const mostListed = 200

/** What the shop has ordered, and how much of it has come. */
export class SupplierOrderRepository {
  private readonly suppliers: SuppliersRepository
  private readonly requests: OrderedRequests

  constructor(
    private readonly db: AppDatabase,
    private readonly shop: ShopIdentity,
    private readonly documents: PdfDocuments,
  ) {
    this.suppliers = new SuppliersRepository(db)
    this.requests = new OrderedRequests(db)
  }

  /** The newest first. */
  listOrders(): SupplierOrderWithItems[] {
    // A left join, so that an order whose supplier row isn't found is still listed, with null as
    // its supplier.
    const orders = this.db
      .select({ order: SupplierOrdersTable, supplier: SuppliersTable })
      .from(SupplierOrdersTable)
      .leftJoin(SuppliersTable, eq(SuppliersTable.id, SupplierOrdersTable.supplierId))
      .orderBy(desc(SupplierOrdersTable.id))
      .limit(mostListed)
      .all()
    // Each order starts with an empty array, so one without lines still gets a list. The lines are
    // then read for these ids alone, which is why the lookups below can't miss.
    const items = new Map(orders.map(({ order }) => [order.id, [] as SupplierOrderItem[]]))
    for (const item of this.itemsOf([...items.keys()])) items.get(item.orderId)!.push(item)
    // The receptions are left empty to spare a query for each order. Here that doesn't mean that
    // nothing has come: only loadOrder fills them.
    return orders.map(listed => ({ ...listed, items: items.get(listed.order.id)!, receptions: [] }))
  }

  /**
   * One query serves a whole list of orders. The id settles the order of lines with the same name,
   * so they don't swap places between two reads.
   */
  private itemsOf(orderIds: number[]): SupplierOrderItem[] {
    const { orderId, productName, id } = SupplierOrderItemsTable
    return this.db
      .select()
      .from(SupplierOrderItemsTable)
      .where(sql`${orderId} ${amongIds(orderIds)}`)
      .orderBy(asc(productName), asc(id))
      .all()
  }

  loadOrder(id: number): SupplierOrderWithItems | null {
    const order = this.db.select().from(SupplierOrdersTable).where(eq(SupplierOrdersTable.id, id)).get()
    if (!order) return null
    // Goes through deliveriesOf so that a purchase that brought only the rest of this order is
    // shown too, besides those booked as its own deliveries.
    const receptions = this.db
      .select()
      .from(PurchasesTable)
      .where(sql`${PurchasesTable.id} ${amongIds(deliveriesOf(this.db, id))}`)
      .orderBy(asc(PurchasesTable.id))
      .all()
    return { order, supplier: this.suppliers.findSupplier(order.supplierId), items: this.itemsOf([id]), receptions }
  }

  /** A draft, with one line for each product. Customers' open requests for them count as ordered. Answers the id. */
  createOrder(supplierId: number, lines: OrderLineInput[]): number {
    // The checks come before the first insert, so a refused order leaves no row and uses up no
    // reference.
    if (lines.length === 0) throw new Refused('Ajoutez au moins un article.')
    if (!lines.every(({ quantity }) => quantity > 0)) throw new Refused('Une quantité doit être supérieure à zéro.')
    if (!this.suppliers.findSupplier(supplierId)) throw new Refused('Fournisseur introuvable')
    const createdAt = new Date()
    const orderId = this.db.insert(SupplierOrdersTable, {
      reference: this.nextOrderReference(createdAt),
      supplierId,
      userId: currentUserId(),
      createdAt,
    })
    // Lines for the same product become one: quantities 2 and 3 give a single line of 5, with the
    // name and unit cost of the later one. One line for each product matters on reception, where
    // the quantity received is added to every line of that product: two lines would both be
    // credited with the whole delivery.
    const merged = new Map<number, OrderLineInput>()
    for (const line of lines) {
      const quantity = (merged.get(line.productId)?.quantity ?? 0) + line.quantity
      merged.set(line.productId, { ...line, quantity })
    }
    for (const { productId, productName, quantity, unitCost } of merged.values())
      this.db.insert(SupplierOrderItemsTable, { orderId, productId, productName, quantity, unitCost })
    this.requests.markRequestsOrdered(orderId, [...merged.keys()])
    return orderId
  }

  /** "CMD250314001": three digits a day, and more from the thousandth on. */
  private nextOrderReference(now: Date): string {
    // getMonth counts from 0, hence the + 1. Each part is padded to two digits, so the prefix
    // always has nine characters and sorts by day as text.
    const date = [now.getFullYear() % 100, now.getMonth() + 1, now.getDate()]
    const prefix = `CMD${date.map(part => String(part).padStart(2, '0')).join('')}`
    // The colon follows "9" in ASCII, so the range takes in the day's references whatever the
    // count of their digits. The number starts at the tenth character, as substr counts from 1. It
    // is compared as an integer because as text "999" would rank above "1000".
    const { highest } = this.db.get<{ highest: number | null }>(sql`
      select max(cast(substr(reference, ${prefix.length + 1}) as integer)) as highest from ${SupplierOrdersTable}
      where reference >= ${prefix} and reference < ${`${prefix}:`}`)!
    const format = (number: number) => prefix + String(number).padStart(3, '0')
    // The search for a free reference starts one past the highest: no order yet that day gives
    // null, then 1, written 001; 999 gives 1000, which padStart leaves at four digits.
    return freeReference(this.db, SupplierOrdersTable.reference, (highest ?? 0) + 1, format)
  }

  /** The order has left the shop: its quantities stand. */
  sendOrder(id: number, expectedAt: Date | null): void {
    this.ensureDraft(id)
    if (this.itemsOf([id]).length === 0) throw new Refused('La commande est vide.')
    // Only the day of the expected date is kept; null, when none was given, is stored as it is.
    this.update(id, { status: 'sent', sentAt: new Date(), expectedAt: expectedAt && startOfDay(expectedAt) })
  }

  /** A quantity of 0 takes the line out. */
  editLine(itemId: number, quantity: number): void {
    const isItem = eq(SupplierOrderItemsTable.id, itemId)
    const item = this.db.select().from(SupplierOrderItemsTable).where(isItem).get()
    if (!item) throw new Refused("Cette ligne n'existe plus.")
    // Checked on the order that the stored line belongs to, since the caller names only the line.
    this.ensureDraft(item.orderId)
    // A new quantity leaves the customers' requests as they are. Whatever isn't above 0, negatives
    // included, goes on to the deletion.
    if (quantity > 0) return void this.db.update(SupplierOrderItemsTable, { quantity }, isItem)
    this.db.delete(SupplierOrderItemsTable, isItem)
    // Uses the line as it was read before the deletion, which is the last trace of its order and
    // product.
    this.requests.reopenRequests(item.orderId, [item.productId])
  }

  /**
   * Only for an order of which nothing has come; one that has come in part has to go through
   * closeOrder. No products are named to reopenRequests, as the whole order is off.
   */
  cancelOrder(id: number): void {
    const order = this.order(id)
    if (!isUntouched(order)) throw new Refused('Cette commande a déjà été reçue, au moins en partie : soldez-la.')
    this.update(id, { status: 'cancelled', closedAt: new Date() })
    this.requests.reopenRequests(id)
  }

  /** What hasn't come is no longer awaited: it is wanted again. */
  closeOrder(id: number): void {
    // The order ends as "received" even when goods are missing, so the status alone doesn't prove
    // that everything came. Only products with something remaining have their requests reopened;
    // those of complete lines stay as they are.
    const { order, items } = this.order(id)
    if (!isAwaited(order)) throw new Refused('Cette commande est déjà close.')
    this.update(id, { status: 'received', closedAt: new Date() })
    const missing = items.filter(item => remainingOf(item) > 0)
    this.requests.reopenRequests(
      id,
      missing.map(({ productId }) => productId),
    )
  }

  /** The order as a form to sign and send. */
  async orderForm(id: number): Promise<PdfDocument> {
    const order = this.order(id)
    const header = this.shop.loadDocumentHeader()
    // The form falls back on the sku when a product has no barcode, whereas messageFacts gives
    // barcodes only and leaves null for the others.
    const codes = this.codesOf(order, ({ barcode, sku }) => barcode ?? sku)
    const data = { order, shop: { ...header, logo: null }, codes }
    return this.documents.draw('purchaseOrder', data, `Commande ${order.order.reference}`)
  }

  /** What the order's message names besides what the page shows of it. */
  messageFacts(id: number): OrderMessageFacts {
    const codes = this.codesOf(this.order(id), ({ barcode }) => barcode)
    return { shopName: this.shop.loadDocumentHeader().name, barcodes: codes }
  }

  /**
   * One query for all the products. A product without a code is in the map with null; one whose
   * row isn't found isn't in it at all, so readers must expect both.
   */
  private codesOf({ items }: SupplierOrderWithItems, codeOf: (product: Product) => string | null) {
    const isOrdered = sql`${ProductsTable.id} ${amongIds(items.map(({ productId }) => productId))}`
    const products = this.db.select().from(ProductsTable).where(isOrdered).all()
    return new Map(products.map(product => [product.id, codeOf(product)]))
  }

  /**
   * Every status but draft is refused, and so is an unknown id, through order().
   */
  private ensureDraft(id: number): void {
    if (this.order(id).order.status !== 'draft') throw new Refused('Cette commande est déjà envoyée.')
  }

  /**
   * The throwing counterpart of loadOrder, which answers null for an unknown id.
   */
  private order(id: number): SupplierOrderWithItems {
    const order = this.loadOrder(id)
    if (!order) throw new Refused('Commande introuvable')
    return order
  }

  private update(id: number, changes: Partial<SupplierOrder>): void {
    this.db.update(SupplierOrdersTable, changes, eq(SupplierOrdersTable.id, id))
  }
}
