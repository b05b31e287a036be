import { and, eq, gt, gte, lt, lte, max, ne, not, or, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  type CashRegister,
  CashRegistersTable,
  PaymentMethodsTable,
  PaymentsTable,
  ReturnsTable,
  type Sale,
  SalesTable,
  UsersTable,
} from '../../data/db/tables'
import type { PaymentMethods, SessionRecords, SessionSales } from '../CashSessionReport'
import { paidOtherwise } from './paidOtherwise'
import { voucherSumForSales } from './voucherSumForSales'

/** What was sold, paid and handed back in the session: summed by the database, however long it was open. */
export function readSessionRecords(db: AppDatabase, register: CashRegister): Omit<SessionRecords, 'movements'> {
  const isCancelled = isOwnSale(register, 'cancelled')
  const cancelled = salesOf(db, isCancelled)
  const drawer = { ...register, openedAt: reallyOpenedAt(db, register) }
  const refunds = cashRefundsIn(db, drawer)
  const user = db.select({ name: UsersTable.name }).from(UsersTable).where(eq(UsersTable.id, register.userId)).get()
  return {
    ...readSessionSales(db, register),
    register,
    userName: user?.name,
    paymentMethods: readPaymentMethods(db),
    cancelledCount: cancelled.count,
    cancelledTotal: cancelled.total,
    cancelledVoucherChange: voucherSumForSales(db, isCancelled),
    creditCollectedByMethodId: amountsByMethod(db, isCreditCollected(drawer)),
    refundCount: refunds.count,
    refundTotal: refunds.total,
  }
}

export function readPaymentMethods(db: AppDatabase): PaymentMethods {
  const methods = db.select().from(PaymentMethodsTable).all()
  return new Map(methods.map(method => [method.id, method]))
}

/** All that the session has sold, or only what it has sold since a sale. */
export function readSessionSales(db: AppDatabase, register: CashRegister, sinceSaleId = 0): SessionSales {
  const isCounted = and(isOwnSale(register), gt(SalesTable.id, sinceSaleId))
  const sold = salesOf(db, isCounted)
  return {
    salesCount: sold.count,
    salesTotal: sold.total,
    discountTotal: sold.discount,
    paymentsByMethodId: amountsByMethod(db, and(isCounted, isPaidIntoDrawer(register))),
    changeGiven: sold.change,
    voucherChange: voucherSumForSales(db, isCounted),
  }
}

function salesOf(db: AppDatabase, isCounted: SQL | undefined) {
  return db.get<{ count: number; total: number; discount: number; change: number }>(sql`
    select count(*) as count, total(total) as total, total(discount_amount) as discount, total(change_amount) as change
    from ${SalesTable} where ${isCounted}`)!
}

const isOwnSale = ({ id }: CashRegister, status: Sale['status'] = 'completed') =>
  and(eq(SalesTable.cashRegisterId, id), eq(SalesTable.status, status))

/** In the order in which each method was first used. */
function amountsByMethod(db: AppDatabase, isCounted: SQL | undefined): Map<number, number> {
  const rows = db.all<{ method: number; amount: number }>(sql`
    select payment_method_id as method, total(amount) as amount
    from ${PaymentsTable} join ${SalesTable} on ${eq(SalesTable.id, PaymentsTable.saleId)}
    where ${isCounted} group by payment_method_id order by min(${PaymentsTable.id})`)
  return new Map(rows.map(({ method, amount }) => [method, amount]))
}

/** What was paid with the sale, whatever the clock said at the opening, and what was paid later of it. */
const isPaidIntoDrawer = (register: CashRegister) =>
  and(or(not(isLaterPayment), isDuring(register, PaymentsTable.createdAt)), not(isInColleaguesDrawer(register)))

/** The customer paid the rest later, to somebody else who had a drawer open: the money lies there. */
const isInColleaguesDrawer = ({ userId }: CashRegister) => sql`(
  ${ne(PaymentsTable.userId, userId)} and ${isLaterPayment} and exists (
    select 1 from ${CashRegistersTable}
    where ${eq(CashRegistersTable.userId, PaymentsTable.userId)}
      and ${PaymentsTable.createdAt} between opened_at and coalesce(closed_at, ${PaymentsTable.createdAt})))`

/** Money that the session's user took for what was sold before, or by others. */
const isCreditCollected = (register: CashRegister) =>
  and(
    eq(PaymentsTable.userId, register.userId),
    isDuring(register, PaymentsTable.createdAt),
    eq(SalesTable.status, 'completed'),
    sql`${SalesTable.cashRegisterId} is not ${register.id}`,
    isLaterPayment,
  )

const isLaterPayment = lt(SalesTable.createdAt, PaymentsTable.createdAt)

const isDuring = (
  { openedAt, closedAt }: CashRegister,
  moment: typeof PaymentsTable.createdAt | typeof ReturnsTable.createdAt,
) => and(gte(moment, openedAt), closedAt ? lte(moment, closedAt) : undefined)

/**
 * A till that was opened before its clock was set right was opened in the future, or long before the user's last one was
 * closed. That closing then counts: all that was collected and refunded in between would be expected in the drawer.
 */
function reallyOpenedAt(db: AppDatabase, { id, userId, openedAt, closedAt }: CashRegister): Date {
  const table = CashRegistersTable
  const end = closedAt ?? new Date()
  const isBefore = and(eq(table.userId, userId), lt(table.id, id), lte(table.closedAt, end))
  const lastClosing = db
    .select({ moment: max(table.closedAt) })
    .from(table)
    .where(isBefore)
    .get()?.moment
  const isWrong = openedAt > end || (lastClosing && openedAt < lastClosing)
  return isWrong ? (lastClosing ?? new Date(0)) : openedAt
}

function cashRefundsIn(db: AppDatabase, register: CashRegister) {
  const { id, saleId, userId, refundMethod, status, total, createdAt } = ReturnsTable
  const isCounted = and(eq(userId, register.userId), eq(status, 'completed'), isDuring(register, createdAt))
  return db.get<{ count: number; total: number }>(sql`
    select count(*) as count, total(cash) as total from (
      select ${refundMethod} as method, case ${refundMethod}
        when 'cash' then ${total}
        when 'original' then max(0, ${total} - ${paidOtherwise(sql`${saleId}`, sql`${id}`)})
      end as cash
      from ${ReturnsTable} where ${isCounted}
    ) where method = 'cash' or cash > 0`)!
}
