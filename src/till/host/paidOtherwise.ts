import { type SQL, sql } from 'drizzle-orm'
import { PaymentMethodsTable, PaymentsTable, ReturnsTable } from '../../data/db/tables'

/**
 * What the customer has paid for a sale by other means than cash, less what went back before this return. A refund by
 * the means of the sale gives that back first; what is more comes out of the drawer, as does what a change voucher or
 * the advance on a repair has paid.
 */
export const paidOtherwise = (saleId: SQL, returnId: SQL): SQL => sql`max(0,
  (select total(amount) from ${PaymentsTable} join ${PaymentMethodsTable} method on method.id = payment_method_id
    where ${PaymentsTable.saleId} = ${saleId} and not is_cash and slug not in ('tiers-payant', 'olvex-monnaie', 'acompte'))
  - (select total(total) from ${ReturnsTable} earlier
    where earlier.sale_id = ${saleId} and earlier.id < ${returnId} and refund_method = 'original'))`
