import { type SQL, sql } from 'drizzle-orm'
import { ReturnLedgersTable } from '../../data/db/ownTables'
import { PaymentMethodsTable, PaymentsTable, ReturnsTable } from '../../data/db/tables'

const otherPayments = (saleId: SQL) => sql`
  from ${PaymentsTable} join ${PaymentMethodsTable} method on method.id = payment_method_id
  where ${PaymentsTable.saleId} = ${saleId} and not is_cash
    and slug not in ('tiers-payant', 'olvex-monnaie', 'acompte', 'avoir')`

/** "Wave", or all of them where there were several. */
export const otherMethods = (saleId: SQL): SQL =>
  sql`(select replace(group_concat(distinct method.name), ',', ', ') ${otherPayments(saleId)})`

/**
 * What the customer had paid for a sale by other means than cash, less what went back before this return. A refund by
 * the means of the sale gives that back first; what is more comes out of the drawer, as does what a change voucher or the
 * advance on a repair has paid. What is paid later, such as a part that the insurer refuses, changes nothing of it.
 */
export const paidOtherwise = (saleId: SQL, returnId: SQL): SQL => sql`max(0,
  (select total(amount) ${otherPayments(saleId)}
      and ifnull(
        (select ${PaymentsTable.id} <= last_payment from ${ReturnLedgersTable} where return_id = ${returnId}),
        ${PaymentsTable.createdAt} <= ifnull(
          (select created_at from ${ReturnsTable} this where this.id = ${returnId}), ${PaymentsTable.createdAt})))
  - (select total(total) from ${ReturnsTable} earlier
    where earlier.sale_id = ${saleId} and earlier.id < ${returnId} and refund_method = 'original'))`
