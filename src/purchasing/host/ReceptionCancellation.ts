/*
 * Undoes a delivery that was booked. For each of its articles, purchase costs and lots are worked
 * out again as if nothing had come; then the order is reopened, the purchase is marked cancelled
 * and its debt and payment are taken back, and the whole is logged. The purchase is read once at
 * the start, and later steps go on using those old figures after its row has changed. A separate
 * query names the articles whose shelf was touched since.
 */
import { eq } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { sum } from '../../common/amounts'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PurchasesTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { DeliveredLots } from '../../stock/host/DeliveredLots'
import { paidAtOnce } from '../Reception'
import { type PurchaseDetails, PurchasingRepository } from './PurchasingRepository'
import { ReceptionCosts } from './ReceptionCosts'
import { awaitAgain } from './receiveAgainstOrder'
import { type ReturnedCash, returnCash } from './returnCash'
import { takenFromTills } from './takenFromTills'

/** Takes back a delivery that never came, or was entered twice. */
export class ReceptionCancellation {
  private readonly purchasing: PurchasingRepository
  private readonly costs: ReceptionCosts
  private readonly lots: DeliveredLots

  constructor(private readonly db: AppDatabase) {
    this.purchasing = new PurchasingRepository(db)
    this.costs = new ReceptionCosts(db)
    this.lots = new DeliveredLots(db)
  }

  /** The articles of which somebody counted, corrected or threw away something since the delivery. */
  correctedSince(purchaseId: number): string[] {
    // An unknown purchase gives an empty list here, whereas `cancel` refuses it.
    const items = this.purchasing.loadPurchase(purchaseId)?.items ?? []
    const corrected = items.filter(
      ({ productId }) =>
        this.costs.countedSince(productId, purchaseId).difference !== 0 ||
        this.lots.wereThrownAway(productId, purchaseId),
    )
    return [...new Set(corrected.map(({ productName }) => productName))]
  }

  cancel(purchaseId: number): ReturnedCash | undefined {
    const details = this.purchasing.loadPurchase(purchaseId)
    if (!details) throw new Refused('Réception introuvable')
    const { purchase, supplier, items } = details
    const { reference, total, paymentStatus } = purchase
    if (paymentStatus === 'cancelled') throw new Refused('Cette réception est déjà annulée.')
    // An article on two lines is handled once, because its quantities are summed below; a second
    // pass would take them off twice.
    for (const productId of new Set(items.map(item => item.productId))) {
      this.costs.correct(productId, purchaseId, [])
      // With 10 entered and a count that found 4 too few, `counted` is max(-10, -4) = -4; had 12
      // been missing, it would stop at -10, for no more than the delivery can be taken back.
      const entered = sum(items.filter(item => item.productId === productId).map(item => item.quantity))
      // Who counted the shelf since has seen how much really came.
      const counted = Math.max(-entered, this.costs.countedSince(productId, purchaseId).difference)
      const change = { productId, reference, notes: 'Réception annulée', userId: currentUserId() }
      this.lots.correct(purchaseId, [], { ...change, type: 'purchase', quantity: -entered }, { known: counted })
    }
    awaitAgain(this.db, purchaseId)
    // The status is what makes a second `cancel` fail.
    const cancelled = { paymentStatus: 'cancelled', amountPaid: 0 } as const
    const cash = this.purchasing.reopenPurchases(supplier?.id ?? null, null, () => {
      // The row now says 0 paid, so `takeBackPayment` must work from `details`, which still has
      // the amounts from before.
      this.db.update(PurchasesTable, cancelled, eq(PurchasesTable.id, purchaseId))
      return this.takeBackPayment(details)
    })
    logActivity(this.db, {
      action: 'purchase_cancelled',
      userId: currentUserId(),
      model: 'purchases',
      modelId: purchaseId,
      newValues: { reference, supplier: supplier?.name, total },
    })
    return cash
  }

  /**
   * What was paid with the delivery is entered again with the right one. A payment made since was one of its own: it
   * stays with the supplier, for other deliveries.
   */
  private takeBackPayment({ purchase, supplier, payments }: PurchaseDetails): ReturnedCash | undefined {
    const { id: purchaseId, reference, total, amountPaid } = purchase
    const owing = supplier && this.purchasing.changeDebt(supplier.id, -total)
    const entered = paidAtOnce(purchase, payments)
    // Of 900 paid in all with 400 at the delivery, 500 came later and goes to the supplier's other
    // purchases.
    const paidSince = amountPaid - (entered?.amount ?? 0)
    if (supplier && paidSince > 0) this.purchasing.settlePurchases(supplier.id, null, paidSince)
    if (!entered) return undefined
    const { paymentMethodId, amount } = entered
    const texts = { reference: `Annulation ${reference}`, notes: null }
    // The first payment stays on record and is offset by a negative one; a correction deletes it
    // instead.
    this.purchasing.addPayment({ ...texts, supplier: owing, purchaseId, paymentMethodId, amount: -amount })
    const taken = takenFromTills(this.db, reference).find(({ amount }) => amount > 0)
    // The till comes from `taken`, but the amount is that of the payment. Without a till that
    // paid, the answer is undefined.
    return taken && returnCash(this.db, { ...taken, amount, reason: `Annulation ${reference}`, reference })
  }
}
