import { and, eq, gt, gte, lt, lte, max, ne, not, or, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SessionLedgersTable, SessionRefundsTable } from '../../data/db/ownTables'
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
import { otherMethods, paidOtherwise } from './paidOtherwise'
import { voucherSumForSales } from './voucherSumForSales'

/** What was sold, paid and handed back in the session: summed by the database, however long it was open. */
export function readSessionRecords(db: AppDatabase, register: CashRegister): Omit<SessionRecords, 'movements'> {
  const isCancelled = isOwnSale(register, 'cancelled')
  const cancelled = salesOf(db, isCancelled)
  const period = periodOf(db, register)
  const refunds = cashRefundsIn(db, register, period)
  const user = db.select({ name: UsersTable.name }).from(UsersTable).where(eq(UsersTable.id, register.userId)).get()
  return {
    ...readSessionSales(db, register),
    register,
    userName: user?.name,
    paymentMethods: readPaymentMethods(db),
    cancelledCount: cancelled.count,
    cancelledTotal: cancelled.total,
    cancelledVoucherChange: voucherSumForSales(db, isCancelled),
    creditCollectedByMethodId: amountsByMethod(db, isCreditCollected(register, period)),
    refundCount: refunds.count,
    refundTotal: refunds.total,
    refundedOtherwise: refundedOtherwise(db, register, period),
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
    paymentsByMethodId: amountsByMethod(db, and(isCounted, isPaidIntoDrawer(register, periodOf(db, register)))),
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

/** What was paid with the sale, and what was paid later of it. */
const isPaidIntoDrawer = (register: CashRegister, { payments }: Period) =>
  and(or(not(isLaterPayment), payments), not(isInColleaguesDrawer(register)))

/** The customer paid the rest later, to somebody else who had a drawer open: the money lies there. */
const isInColleaguesDrawer = ({ userId }: CashRegister) => sql`(
  ${ne(PaymentsTable.userId, userId)} and ${isLaterPayment} and exists (
    select 1 from ${CashRegistersTable} drawer left join ${SessionLedgersTable} on register_id = drawer.id
    where drawer.user_id = ${PaymentsTable.userId} and case when payment_before is null
      then ${PaymentsTable.createdAt} between opened_at and coalesce(closed_at, ${PaymentsTable.createdAt})
      else ${PaymentsTable.id} > payment_before and ${PaymentsTable.id} <= coalesce(last_payment, ${PaymentsTable.id})
      end))`

/** Money that the session's user took for what was sold before, or by others. A credit note brings none. */
const isCreditCollected = (register: CashRegister, { payments, salesBefore }: Period) =>
  and(
    eq(PaymentsTable.userId, register.userId),
    sql`${PaymentsTable.paymentMethodId} not in (
      select ${PaymentMethodsTable.id} from ${PaymentMethodsTable} where ${eq(PaymentMethodsTable.slug, 'avoir')})`,
    payments,
    eq(SalesTable.status, 'completed'),
    sql`${SalesTable.cashRegisterId} is not ${register.id}`,
    or(isLaterPayment, salesBefore),
  )

/** What is paid at once is taken by whoever sells. */
const isLaterPayment = or(
  lt(SalesTable.createdAt, PaymentsTable.createdAt),
  ne(SalesTable.userId, PaymentsTable.userId),
) as SQL

/** What was recorded since the opening; and which sales were there before it, as far as that was noted. */
interface Period {
  payments?: SQL
  returns?: SQL
  salesBefore?: SQL
}

/** By what was noted at the opening. A closed session is read for the last time while it is being closed. */
function periodOf(db: AppDatabase, register: CashRegister): Period {
  const { registerId } = SessionLedgersTable
  const ledger = db.select().from(SessionLedgersTable).where(eq(registerId, register.id)).get()
  if (!ledger || ledger.paymentBefore === null) return periodByClock(db, register)
  return {
    payments: gt(PaymentsTable.id, ledger.paymentBefore),
    returns: gt(ReturnsTable.id, ledger.returnBefore ?? 0),
    salesBefore: lte(SalesTable.id, ledger.saleBefore ?? 0),
  }
}

/** For sessions that an older program opened. */
function periodByClock(db: AppDatabase, register: CashRegister): Period {
  const openedAt = reallyOpenedAt(db, register)
  const isDuring = (moment: typeof PaymentsTable.createdAt | typeof ReturnsTable.createdAt) =>
    and(gte(moment, openedAt), register.closedAt ? lte(moment, register.closedAt) : undefined)
  return { payments: isDuring(PaymentsTable.createdAt), returns: isDuring(ReturnsTable.createdAt) }
}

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

const isOwnReturn = ({ userId }: CashRegister, { returns }: Period) =>
  and(eq(ReturnsTable.userId, userId), eq(ReturnsTable.status, 'completed'), returns)

function cashRefundsIn(db: AppDatabase, register: CashRegister, period: Period) {
  const { id, saleId, refundMethod, total } = ReturnsTable
  return db.get<{ count: number; total: number }>(sql`
    select count(*) as count, total(cash) as total from (
      select ${refundMethod} as method, case ${refundMethod}
        when 'cash' then ${total}
        when 'original' then max(0, ${total} - ${paidOtherwise(sql`${saleId}`, sql`${id}`)})
      end as cash
      from ${ReturnsTable} where ${isOwnReturn(register, period)}
    ) where method = 'cash' or cash > 0`)!
}

function refundedOtherwise(db: AppDatabase, register: CashRegister, period: Period) {
  const { id, saleId, refundMethod, total } = ReturnsTable
  return db.all<{ name: string; amount: number }>(sql`
    select name, total(part) as amount from (
      select ${otherMethods(sql`${saleId}`)} as name,
        min(${total}, ${paidOtherwise(sql`${saleId}`, sql`${id}`)}) as part
      from ${ReturnsTable} where ${isOwnReturn(register, period)} and ${eq(refundMethod, 'original')}
      union all
      select method, amount from ${SessionRefundsTable} where ${eq(SessionRefundsTable.registerId, register.id)}
    ) group by name having amount > 0`)
}
