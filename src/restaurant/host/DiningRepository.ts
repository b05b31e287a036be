import { and, asc, desc, eq, gte, type SQL } from 'drizzle-orm'
import { copyApprovals } from '../../auth/host/approvals'
import { userNames } from '../../auth/host/userNames'
import { type Cart, type CartLine, cartTotal, emptyCart } from '../../cart/Cart'
import { cartJson, readCartJson } from '../../cart/cartJson'
import { PromotionRepository } from '../../cart/host/PromotionRepository'
import { isSameCart, type KeptCart, mergeCarts } from '../../cart/mergeCarts'
import { startOfDay } from '../../common/days'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { DiningSavesTable } from '../../data/db/ownTables'
import {
  type DiningOrder,
  type DiningOrderItem,
  DiningOrderItemsTable,
  DiningOrdersTable,
  DiningTablesTable,
} from '../../data/db/tables'
import { callingPage } from '../../link/host/pages'
import { Refused } from '../../link/Refused'
import { copyVoucherRequests } from '../../vouchers/host/VoucherPayments'
import { type ActiveDiningOrder, diningOrderLabel } from '../ActiveDiningOrder'
import type { NewDiningOrder } from '../DiningRoom'
import { lacksSentDishes, sentDishes, withDishesSent, withoutSentDish, withSentDishes } from '../sentDishes'

/** Orders at a table, to take away or to deliver: each is kept beside the cart until it is paid or cancelled. */
export class DiningRepository {
  private readonly promotions: PromotionRepository

  constructor(private readonly db: AppDatabase) {
    this.promotions = new PromotionRepository(db)
  }

  /** The oldest first. */
  openOrders(): DiningOrder[] {
    const { status, openedAt, id } = DiningOrdersTable
    const isOpen = eq(status, 'open')
    return this.db.select().from(DiningOrdersTable).where(isOpen).orderBy(asc(openedAt), asc(id)).all()
  }

  openOrderOfTable(tableId: number): DiningOrder | undefined {
    const isThere = and(eq(DiningOrdersTable.tableId, tableId), eq(DiningOrdersTable.status, 'open'))
    return this.db.select().from(DiningOrdersTable).where(isThere).orderBy(asc(DiningOrdersTable.id)).get()
  }

  /** A table that is being served keeps the order it has. */
  openOrder(order: NewDiningOrder, waiterId: number): number {
    const opened = { orderType: order.orderType, number: this.nextNumber(), waiterId }
    if (order.orderType === 'dine_in') {
      const { tableId, covers } = order
      const known = this.openOrderOfTable(tableId)
      if (known) return known.id
      this.refuseDeletedTable(tableId)
      return this.db.insert(DiningOrdersTable, { ...opened, tableId, covers })
    }
    const customerName = trimmedOrNull(order.customerName)
    const customerPhone = trimmedOrNull(order.customerPhone)
    const address = trimmedOrNull(order.address)
    const notes = [customerName, customerPhone, address].filter(Boolean).join(' · ') || null
    return this.db.insert(DiningOrdersTable, { ...opened, customerName, customerPhone, address, notes })
  }

  /** They begin anew each day. */
  private nextNumber(): number {
    const { number, openedAt } = DiningOrdersTable
    const isOfToday = gte(openedAt, startOfDay(new Date()))
    const last = this.db.select({ number }).from(DiningOrdersTable).where(isOfToday).orderBy(desc(number)).get()
    return (last?.number ?? 0) + 1
  }

  refuseDeletedTable(id: number): void {
    const table = this.db.select().from(DiningTablesTable).where(eq(DiningTablesTable.id, id)).get()
    if (!table?.isActive) throw new Refused("Cette table n'existe plus.")
  }

  isOpen(id: number): boolean {
    return this.row(id)?.status === 'open'
  }

  isCancelled(id: number): boolean {
    return this.row(id)?.status === 'cancelled'
  }

  private row(id: number): DiningOrder | undefined {
    return this.db.select().from(DiningOrdersTable).where(eq(DiningOrdersTable.id, id)).get()
  }

  private openRow(id: number): DiningOrder {
    const order = this.row(id)
    if (order?.status !== 'open') throw new Refused('Cette commande est déjà réglée ou annulée.')
    return order
  }

  /** Whatever has become of it. */
  describe(id: number): ActiveDiningOrder {
    const order = this.row(id)!
    const { number, orderType, tableId, covers, waiterId, notes, billedAt } = order
    const isItsTable = eq(DiningTablesTable.id, tableId ?? 0)
    const table = this.db.select().from(DiningTablesTable).where(isItsTable).get()
    return {
      id,
      number,
      label: diningOrderLabel(order, table),
      orderType,
      tableId,
      covers,
      waiterName: userNames(this.db).get(waiterId) ?? null,
      userId: callingPage().userId,
      notes,
      billRequested: billedAt !== null,
      kept: this.keptCart(order),
      lastSave: this.lastSave(eq(DiningSavesTable.orderId, id))?.id ?? 0,
    }
  }

  private keptCart({ id, cartExtras }: DiningOrder): KeptCart {
    return { ...keptCartIn(cartExtras), items: this.storedLines(id) }
  }

  private lastSave(isMeant: SQL): { id: number; cart: string } | undefined {
    return this.db.select().from(DiningSavesTable).where(isMeant).orderBy(desc(DiningSavesTable.id)).get()
  }

  /** To go on with at the till. Where nothing is ordered any more, other guests may have sat down. */
  cartFromDiningOrder(id: number): Omit<Cart, 'promotions'> {
    if (this.openRow(id).itemCount === 0) this.update(id, { cartExtras: null })
    const order = this.describe(id)
    return { ...order.kept, key: this.nextKey(order.kept), order }
  }

  /** What was approved and paid for the order still holds. */
  private nextKey({ key }: KeptCart): string {
    const next = crypto.randomUUID()
    if (key) {
      copyApprovals(this.db, key, next)
      copyVoucherRequests(this.db, key, next)
    }
    return next
  }

  /** The cart with what others have changed of its order meanwhile, and with all that the kitchen has. */
  withOthersChanges(cart: Cart): Cart {
    const { id, kept: known, lastSave } = cart.order!
    const kept = this.keptCart(this.openRow(id))
    const own = this.lastSave(eq(DiningSavesTable.cartKey, cart.key))
    // A save whose answer never came counts all the same: what it gave isn't new.
    const before = own && own.id > lastSave ? keptCartIn(own.cart) : known
    const merged = isSameCart(kept, before) ? cart : { ...cart, ...mergeCarts(before, cart, kept) }
    return { ...merged, items: withSentDishes(kept.items, merged.items) }
  }

  /** Of a page, which goes on with it. */
  saveCart(cart: Cart): void {
    const { id } = cart.order!
    this.saveOrderLines(id, this.withOthersChanges(cart))
    this.db.delete(DiningSavesTable, eq(DiningSavesTable.cartKey, cart.key))
    this.db.insert(DiningSavesTable, { orderId: id, cartKey: cart.key, cart: cartJson(cart) })
  }

  /** Of an open order. */
  linesOf(id: number): CartLine[] {
    this.openRow(id)
    return this.storedLines(id)
  }

  private storedLines(id: number): CartLine[] {
    const { orderId, position, id: itemId } = DiningOrderItemsTable
    return this.db
      .select()
      .from(DiningOrderItemsTable)
      .where(eq(orderId, id))
      .orderBy(asc(position), asc(itemId))
      .all()
      .map(cartLineOf)
  }

  /** What it comes to leaves insurers out. */
  saveOrderLines(id: number, cart: Cart): void {
    this.openRow(id)
    this.writeLines(id, cart.items, heldSaleHeaderJson(cart))
  }

  /** The kitchen has these as well: they stay ordered, though somebody took them out while their ticket was printing. */
  notePrinted(id: number, dishes: CartLine[]): void {
    const lines = this.linesOf(id)
    const printed = dishes.map(dish => ({ ...dish, sentQuantity: dish.quantity }))
    this.writeLines(id, withSentDishes([...lines, ...printed], lines), this.openRow(id).cartExtras)
  }

  /** For tickets that a page prints: two may have done so at once. */
  noteSent(id: number, dishes: CartLine[]): void {
    this.writeLines(id, withDishesSent(this.linesOf(id), dishes), this.openRow(id).cartExtras)
  }

  /** The kitchen is told to forget this. */
  takeBack(id: number, dish: CartLine): void {
    const lines = this.linesOf(id)
    if (lacksSentDishes([{ ...dish, sentQuantity: dish.quantity }], sentDishes(lines)))
      throw new Refused('Ce plat a déjà été annulé.')
    this.writeLines(id, withoutSentDish(lines, dish), this.openRow(id).cartExtras)
  }

  private writeLines(id: number, items: CartLine[], cartExtras: string | null): void {
    this.db.delete(DiningOrderItemsTable, eq(DiningOrderItemsTable.orderId, id))
    for (const [position, { barcode, image, ...line }] of items.entries())
      this.db.insert(DiningOrderItemsTable, { ...line, orderId: id, position })
    const promotions = this.promotions.activePromotions()
    const total = cartTotal({ ...emptyCart(''), ...readCartJson(cartExtras || '{}'), key: '', items, promotions })
    // The bill that the guests have been given is of another amount.
    const billedAt = total === this.openRow(id).total ? undefined : null
    this.update(id, { total, itemCount: items.length, cartExtras, billedAt })
  }

  private update(id: number, values: Partial<DiningOrder>): void {
    this.db.update(DiningOrdersTable, { ...values, updatedAt: new Date() }, eq(DiningOrdersTable.id, id))
  }

  markPaid(id: number, saleId: number): void {
    this.openRow(id)
    this.close(id, { status: 'paid', saleId })
  }

  private close(id: number, values: Partial<DiningOrder>): void {
    this.update(id, { ...values, closedAt: new Date() })
    this.db.delete(DiningSavesTable, eq(DiningSavesTable.orderId, id))
  }

  requestBill(id: number): void {
    this.openRow(id)
    this.update(id, { billedAt: new Date() })
  }

  setCovers(id: number, covers: number): void {
    this.openRow(id)
    this.update(id, { covers })
  }

  /** An order to take away or to deliver is eaten there from then on. */
  transferOrder(id: number, tableId: number): void {
    this.openRow(id)
    this.refuseDeletedTable(tableId)
    if ((this.openOrderOfTable(tableId)?.id ?? id) !== id) throw new Refused('Cette table est déjà occupée.')
    this.update(id, { orderType: 'dine_in', tableId })
  }

  cancelOrder(id: number): void {
    const { notes } = this.openRow(id)
    const withReason = `${notes ?? ''}\n[ANNULÉE] Annulée à la caisse`.trim()
    this.close(id, { notes: withReason, status: 'cancelled' })
  }
}

/** Without its lines, that of an order. */
function keptCartIn(text: string | null): KeptCart {
  const cart = readCartJson(text || '{}') ?? emptyCart('')
  const { key = '', items, priceTypeId, customerId, customerName, notes, promoCode } = cart
  const { discountPercent, discountAmount, discountedSubtotal } = cart
  const discount = { discountPercent, discountAmount, discountedSubtotal }
  return { key, items, priceTypeId, customerId, customerName, ...discount, notes, promoCode }
}

function heldSaleHeaderJson(cart: KeptCart): string {
  const {
    key,
    priceTypeId,
    customerId = null,
    customerName = null,
    discountAmount,
    discountPercent,
    discountedSubtotal,
    notes = null,
    promoCode,
  } = cart
  const discount = { discountAmount, discountPercent, discountedSubtotal }
  return JSON.stringify({ priceTypeId, customerId, customerName, ...discount, notes, promoCode, key })
}

/** Lines of a cart know nothing where the database has nothing. */
function cartLineOf(item: DiningOrderItem): CartLine {
  const { id, orderId, position, createdAt, costPrice, ...line } = item
  return Object.fromEntries(Object.entries(line).filter(([, value]) => value !== null)) as unknown as CartLine
}
