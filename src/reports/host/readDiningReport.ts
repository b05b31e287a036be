/*
 * Reads the paid dining orders of a period once, then groups that one list in memory by waiter,
 * place and type, and into a total. The query joins each order to its sale, waiter, table and
 * area. rowsBy then adds the orders up under whatever label the given function returns, so another
 * grouping needs only another label function.
 */
import { and, eq, gte, lte, ne } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  DiningAreasTable,
  type DiningOrder,
  DiningOrdersTable,
  DiningTablesTable,
  SalesTable,
  UsersTable,
} from '../../data/db/tables'
import type { DiningReport, DiningReportRow } from '../DiningReport'
import type { Period } from './periodSales'

type PaidOrder = ReturnType<typeof paidOrders>[number]

/** Orders count when they were paid, unless their sale was cancelled since. */
export function readDiningReport(db: AppDatabase, period: Period): DiningReport {
  const orders = paidOrders(db, period)
  return {
    byWaiter: rowsBy(orders, ({ waiter }) => waiter ?? 'Sans serveur'),
    byPlace: rowsBy(orders, placeOf),
    byType: rowsBy(orders, typeOf),
    total: rowsBy(orders, () => 'Total')[0] ?? emptyRow('Total'),
  }
}

/** Whoever or whatever has been deleted since keeps its name. */
function paidOrders(db: AppDatabase, { from, to }: Period) {
  const { orderType, covers, openedAt, closedAt, status, saleId, waiterId, tableId } = DiningOrdersTable
  // Both bounds are inclusive. An order without a sale drops out through the inner join, while a
  // waiter, table or area that isn't found comes back as null.
  return db
    .select({
      orderType,
      covers,
      openedAt,
      closedAt,
      amount: SalesTable.total,
      waiter: UsersTable.name,
      table: DiningTablesTable.name,
      area: DiningAreasTable.name,
    })
    .from(DiningOrdersTable)
    .innerJoin(SalesTable, and(eq(SalesTable.id, saleId), ne(SalesTable.status, 'cancelled')))
    .leftJoin(UsersTable, eq(UsersTable.id, waiterId))
    .leftJoin(DiningTablesTable, eq(DiningTablesTable.id, tableId))
    .leftJoin(DiningAreasTable, eq(DiningAreasTable.id, DiningTablesTable.areaId))
    .where(and(eq(status, 'paid'), gte(closedAt, from), lte(closedAt, to)))
    .all()
}

/**
 * Groups by label and not by id, so two waiters of the same name share a row. The highest amount
 * comes first; no orders give no rows, hence the fallback for the total.
 */
function rowsBy(orders: PaidOrder[], labelOf: (order: PaidOrder) => string): DiningReportRow[] {
  const rows = new Map<string, DiningReportRow>()
  for (const order of orders) {
    const label = labelOf(order)
    const row = rows.get(label) ?? emptyRow(label)
    row.orders++
    row.covers += order.covers
    row.amount += order.amount
    // In seconds: open from 12:00 to 13:30 adds 5400. The query's bounds on closedAt have already
    // left out null.
    row.duration += (order.closedAt!.getTime() - order.openedAt.getTime()) / 1000
    rows.set(label, row)
  }
  return [...rows.values()].sort((a, b) => b.amount - a.amount)
}

/**
 * A new object at each call, because rowsBy adds to it in place.
 */
const emptyRow = (label: string): DiningReportRow => ({ label, orders: 0, covers: 0, amount: 0, duration: 0 })

function placeOf(order: PaidOrder): string {
  const { area, table } = order
  // Without a table the order is placed by its type; with one, table 4 of "Terrasse" becomes
  // "Terrasse · Table 4".
  if (table === null) return typeOf(order)
  return area === null ? `Table ${table}` : `${area} · Table ${table}`
}

function typeOf({ orderType }: Pick<DiningOrder, 'orderType'>): string {
  if (orderType === 'takeaway') return 'À emporter'
  return orderType === 'delivery' ? 'Livraison' : 'Sur place'
}
