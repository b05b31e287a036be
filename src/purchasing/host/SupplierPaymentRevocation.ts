/*
 * Undoes a payment to a supplier by setting it to nothing, without deleting its row. The list from
 * revocable decides which payments qualify, both for callers and for revoke itself. Once that
 * check has passed, the payment is emptied, its purchases are reopened with the debt raised again,
 * the act is logged, and the matching cash, if a movement is found, goes through returnCash.
 */
import { and, eq, gt, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { userNames } from '../../auth/host/userNames'
import { revokedNote } from '../../customers/revokedNote'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  type CashMovement,
  CashMovementsTable,
  PurchasesTable,
  type SupplierPayment,
  SupplierPaymentsTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { PurchasingRepository } from './PurchasingRepository'
import { type ReturnedCash, returnCash } from './returnCash'

const payments = SupplierPaymentsTable

/** Takes back what was paid to the wrong supplier, or with a wrong amount. */
export class SupplierPaymentRevocation {
  private readonly purchasing: PurchasingRepository

  constructor(private readonly db: AppDatabase) {
    this.purchasing = new PurchasingRepository(db)
  }

  /** The ids of those that can be taken back. What was paid at once with a delivery is corrected with it. */
  revocable(supplierId: number): number[] {
    // A payment made at once with a delivery has the very same creation time as its purchase. One
    // without a purchase matches no row here, so it can be revoked.
    const isAtOnce = sql`exists (select 1 from ${PurchasesTable}
      where ${PurchasesTable.id} = ${payments.purchaseId} and ${PurchasesTable.createdAt} = ${payments.createdAt})`
    // An amount above 0 also keeps out payments already revoked, which stand at 0, so the debt
    // can't be raised twice for one payment.
    const isTheirs = and(eq(payments.supplierId, supplierId), gt(payments.amount, 0), sql`not ${isAtOnce}`)
    const found = this.db.select().from(payments).where(isTheirs).all()
    return found.map(({ id }) => id)
  }

  /** It stays where it was entered, at nothing. */
  revoke(supplierId: number, paymentId: number): ReturnedCash | undefined {
    if (!this.revocable(supplierId).includes(paymentId)) throw new Refused('Ce paiement ne peut plus être annulé.')
    const payment = this.db.select().from(payments).where(eq(payments.id, paymentId)).get()!
    // Read before the update, because the debt, the log and the till all need the amount as it was
    // paid.
    const { amount, purchaseId, balanceBefore, userId } = payment
    // A payment of nothing moves no balance: with 500 owed before and 200 paid, the balance after
    // goes from 300 back to 500.
    const changes = { amount: 0, balanceAfter: balanceBefore, reference: revokedNote(payment) }
    this.db.update(payments, changes, eq(payments.id, paymentId))
    // The debt grows by the full amount again, in a callback handed to reopenPurchases, which also
    // answers the supplier's name for the log and the till.
    const { name } = this.purchasing.reopenPurchases(supplierId, purchaseId, () =>
      this.purchasing.changeDebt(supplierId, amount),
    )
    logActivity(this.db, {
      action: 'payment_revoked',
      userId: currentUserId(),
      model: 'suppliers',
      modelId: supplierId,
      oldValues: { reference: payment.reference, paidBy: userNames(this.db).get(userId) },
      newValues: { payee: name, amount },
    })
    const taken = this.takenFor(payment)
    // Undefined when no cash movement matches, which differs from a ReturnedCash whose tillOf is
    // null: there cash was taken, but its till is no longer open.
    return taken && returnCash(this.db, { ...taken, reason: `Paiement annulé : ${name}` })
  }

  /** It was written down right after the payment. */
  private takenFor({ amount, userId, createdAt }: SupplierPayment): CashMovement | undefined {
    // The movement is matched by its traits: category, amount, user, and a time equal to the
    // payment's or at most 1 later, in the unit that the column stores. Writing it later than that
    // would keep it from being found.
    const movement = CashMovementsTable
    const isTheirs = and(eq(movement.category, 'supplier'), eq(movement.amount, amount), eq(movement.userId, userId!))
    const isOfThatMoment = sql`${movement.createdAt} - ${createdAt} between 0 and 1`
    return this.db.select().from(movement).where(and(isTheirs, isOfThatMoment)).get()
  }
}
