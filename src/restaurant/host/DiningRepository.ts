import { and, asc, desc, eq, gte, inArray } from 'drizzle-orm'
import { copyApprovals } from '../../auth/host/approvals'
import { type Cart, type CartLine, emptyCart, lineSubtotal, manualDiscount } from '../../cart/Cart'
import { readCartJson } from '../../cart/cartJson'
import { startOfDay } from '../../common/days'
import { textOrNull } from '../../common/textOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  type DiningOrder,
  type DiningOrderItem,
  DiningOrderItemsTable,
  DiningOrdersTable,
  DiningTablesTable,
  UsersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { type ActiveDiningOrder, diningOrderLabel } from '../ActiveDiningOrder'
import type { NewDiningOrder } from '../DiningRoom'

/** Orders at a table, to take away or to deliver: each is kept beside the cart until it is paid or cancelled. */
export class DiningRepository {
  constructor(private readonly db: AppDatabase) {}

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

  userNames(ids: (number | null)[]): Map<number, string> {
    const known = ids.filter(id => id !== null)
    if (known.length === 0) return new Map()
    const { id, name } = UsersTable
    const users = this.db.select({ id, name }).from(UsersTable).where(inArray(id, known)).all()
    return new Map(users.map(({ id, name }) => [id, name]))
  }

  /** A table that is being served keeps the order it has. */
  openOrder(order: NewDiningOrder, waiterId: number): number {
    const opened = { orderType: order.orderType, number: this.#nextNumber(), waiterId }
    if (order.orderType === 'dine_in') {
      const { tableId, covers } = order
      const known = this.openOrderOfTable(tableId)
      if (known) return known.id
      this.#refuseDeletedTable(tableId)
      return this.db.insert(DiningOrdersTable, { ...opened, tableId, covers })
    }
    const customerName = textOrNull(order.customerName)
    const customerPhone = textOrNull(order.customerPhone)
    const address = textOrNull(order.address)
    const notes = [customerName, customerPhone, address].filter(Boolean).join(' · ') || null
    return this.db.insert(DiningOrdersTable, { ...opened, customerName, customerPhone, address, notes })
  }

  /** They begin anew each day. */
  #nextNumber(): number {
    const { number, openedAt } = DiningOrdersTable
    const isOfToday = gte(openedAt, startOfDay(new Date()))
    const last = this.db.select({ number }).from(DiningOrdersTable).where(isOfToday).orderBy(desc(number)).get()
    return (last?.number ?? 0) + 1
  }

  #refuseDeletedTable(id: number): void {
    const table = this.db.select().from(DiningTablesTable).where(eq(DiningTablesTable.id, id)).get()
    if (!table?.isActive) throw new Refused('Cette table n’existe plus.')
  }

  isOpen(id: number): boolean {
    return this.#row(id)?.status === 'open'
  }

  #row(id: number): DiningOrder | undefined {
    return this.db.select().from(DiningOrdersTable).where(eq(DiningOrdersTable.id, id)).get()
  }

  #openRow(id: number): DiningOrder {
    const order = this.#row(id)
    if (order?.status !== 'open') throw new Refused('Cette commande est déjà réglée ou annulée.')
    return order
  }

  /** Whatever has become of it. */
  describe(id: number): ActiveDiningOrder {
    const order = this.#row(id)!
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
      waiterName: this.userNames([waiterId]).get(waiterId ?? 0) ?? null,
      notes,
      billRequested: billedAt !== null,
    }
  }

  /** To go on with at the till. What was approved for it holds for the new cart too. */
  cartOf(id: number): Omit<Cart, 'promotions'> {
    const { cartExtras } = this.#openRow(id)
    const { key: formerKey, ...header } = readCartJson(cartExtras || '{}') ?? { key: undefined }
    const key = crypto.randomUUID()
    if (formerKey) copyApprovals(this.db, formerKey, key)
    const { promotions, ...cart } = emptyCart(key)
    return { ...cart, ...header, items: this.linesOf(id), order: this.describe(id) }
  }

  /** Of an open order. */
  linesOf(id: number): CartLine[] {
    this.#openRow(id)
    const { orderId, position, id: itemId } = DiningOrderItemsTable
    return this.db
      .select()
      .from(DiningOrderItemsTable)
      .where(eq(orderId, id))
      .orderBy(asc(position), asc(itemId))
      .all()
      .map(cartLineOf)
  }

  /** What it comes to leaves promotions and insurers out. */
  saveOrderLines(id: number, cart: Cart): void {
    const { priceTypeId, customerId = null, customerName = null, discountAmount, discountPercent, notes = null } = cart
    this.#openRow(id)
    const header = { priceTypeId, customerId, customerName, discountAmount, discountPercent, notes, key: cart.key }
    this.#writeLines(id, cart.items, JSON.stringify(header))
  }

  /** What the kitchen has of it has changed. */
  changeLines(id: number, change: (lines: CartLine[]) => CartLine[]): void {
    this.#writeLines(id, change(this.linesOf(id)), this.#openRow(id).cartExtras)
  }

  #writeLines(id: number, items: CartLine[], cartExtras: string | null): void {
    this.db.delete(DiningOrderItemsTable, eq(DiningOrderItemsTable.orderId, id))
    for (const [position, { barcode, image, ...line }] of items.entries())
      this.db.insert(DiningOrderItemsTable, { ...line, orderId: id, position })
    const { discountAmount = 0, discountPercent = 0 } = readCartJson(cartExtras || '{}') ?? {}
    const gross = items.reduce((sum, line) => sum + lineSubtotal(line) * (1 + line.taxRate / 100), 0)
    const total = Math.max(0, gross - manualDiscount({ items, discountAmount, discountPercent }))
    this.#update(id, { total, itemCount: items.length, cartExtras })
  }

  #update(id: number, values: Partial<DiningOrder>): void {
    this.db.update(DiningOrdersTable, { ...values, updatedAt: new Date() }, eq(DiningOrdersTable.id, id))
  }

  markPaid(id: number, saleId: number): void {
    this.#openRow(id)
    this.#update(id, { status: 'paid', saleId, closedAt: new Date() })
  }

  requestBill(id: number): void {
    this.#openRow(id)
    this.#update(id, { billedAt: new Date() })
  }

  setCovers(id: number, covers: number): void {
    this.#openRow(id)
    this.#update(id, { covers })
  }

  /** An order to take away or to deliver is eaten there from then on. */
  transferOrder(id: number, tableId: number): void {
    this.#openRow(id)
    this.#refuseDeletedTable(tableId)
    if ((this.openOrderOfTable(tableId)?.id ?? id) !== id) throw new Refused('Cette table est déjà occupée.')
    this.#update(id, { orderType: 'dine_in', tableId })
  }

  cancelOrder(id: number): void {
    const { notes } = this.#openRow(id)
    const withReason = `${notes ?? ''}\n[ANNULÉE] Annulée à la caisse`.trim()
    this.#update(id, { notes: withReason, status: 'cancelled', closedAt: new Date() })
  }
}

/** Lines of a cart know nothing where the database has nothing. */
function cartLineOf(item: DiningOrderItem): CartLine {
  const { id, orderId, position, createdAt, costPrice, ...line } = item
  return Object.fromEntries(Object.entries(line).filter(([, value]) => value !== null)) as unknown as CartLine
}
