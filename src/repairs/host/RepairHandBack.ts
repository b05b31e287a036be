/*
 * Closes a repair: it checks the money, records a sale for the billed lines, pays back any excess
 * advance, then marks the device delivered or returned. The figures are computed again from the
 * stored repair and compared with what the user was shown, so a stale dialog can't settle an
 * outdated amount. The checks on amount, method, register and credit come before the first write.
 * Cancelling goes the other way: the repair is reopened first, and only then is its advance taken
 * in again.
 */
import { eq } from 'drizzle-orm'
import { currentUserId, demandRight } from '../../auth/host/demandRight'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { repairLabour } from '../../catalog/houseArticles'
import { reopenRepair } from '../../checkout/host/reopenRepair'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import type { PaymentInput } from '../../checkout/Tender'
import { afterDays } from '../../common/days'
import { formatMoney } from '../../common/format'
import { creditReasons } from '../../customers/CreditSituation'
import { CreditService } from '../../customers/host/CreditService'
import { paysCredit } from '../../customers/paysCredit'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type PaymentMethod, PriceTypesTable, RepairsTable, type Sale } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import {
  type HandBackChoice,
  type HandBackFigures,
  type HandBackResult,
  handBackFigures,
  type ShownRepair,
} from '../handBackFigures'
import {
  canBeTakenBack,
  deviceLabel,
  type RepairJob,
  repairTotal,
  shownRepair,
  statusOf,
  withTaxApart,
} from '../RepairJob'
import { isFinished } from '../RepairStatus'
import type { RepairRepository } from './RepairRepository'

/** The device goes back to its owner, and what was done to it becomes a sale. */
export class RepairHandBack {
  private readonly sales: SaleRepository
  private readonly products: ProductRepository
  private readonly methods: PaymentMethodRepository
  private readonly registers: CashRegisterRepository
  private readonly credits: CreditService

  constructor(
    private readonly db: AppDatabase,
    private readonly repairs: RepairRepository,
  ) {
    this.sales = new SaleRepository(db)
    this.products = new ProductRepository(db)
    this.methods = new PaymentMethodRepository(db)
    this.registers = new CashRegisterRepository(db)
    this.credits = new CreditService(db)
  }

  handBack(repairId: number, choice: HandBackChoice, sessionId: number | null): HandBackResult {
    const { amountReceived, warrantyDays, comment } = choice
    // Written as a negated comparison so that NaN is refused along with negative amounts; zero is
    // accepted.
    if (!(amountReceived >= 0)) throw new Refused('Montant invalide')
    const job = this.repairs.loadRepair(repairId)
    if (!job) throw new Refused('Réparation introuvable')
    // A repair already handed back would otherwise be billed a second time.
    if (isFinished(statusOf(job))) throw new Refused('Cet appareil a déjà été rendu')
    const current = shownRepair(job)
    const { isReady } = current
    refuseChanged(current, choice.shown)
    // The method must be in the list and also pass paysCredit. Otherwise it is undefined, which
    // check() tolerates only while no money is received.
    const method = this.methods.list().find(method => method.id === choice.paymentMethodId && paysCredit(method))
    // Without a method the payment counts as not being cash, which matters for the change that
    // check() may refuse.
    const figures = handBackFigures(current, amountReceived, method?.isCash ?? false)
    this.check(job, choice, figures, method, sessionId)
    // Tested before the sale is written, so a closed register or another user's session stops the
    // hand-back while nothing has changed yet. A null session got past check() only because no
    // money is received or refunded.
    if (sessionId !== null) this.registers.demandOpenRegister(sessionId, currentUserId())

    // With a total of 0 there is no sale: saleId stays null and the credit below falls to 0.
    const sale = repairTotal(job) > 0 ? this.recordSale(job, choice, figures, sessionId) : undefined
    const { refund, change } = figures
    // The amount noted as credit is the one the sale itself recorded, not the forecast in the
    // figures.
    const credit = sale?.dueAmount ?? 0
    // The session can't be null here, since check() refuses a refund without one. The row's
    // depositAmount is left unchanged, which is how cancel() can later tell what advance to take
    // in again.
    if (refund > 0) this.repairs.moveCash(job.repair, 'repair_refund', refund, sessionId!)
    const now = new Date()
    // Readiness alone decides the outcome: a repair that isn't ready is closed as returned even
    // when some of its lines were billed.
    const status = isReady ? 'delivered' : 'returned'
    // A ready device with 90 days gets an end date 90 days from now. With 0 days, or a device
    // returned unrepaired, the date is null.
    const hasWarranty = isReady && warrantyDays > 0
    const changes = {
      status,
      saleId: sale?.id ?? null,
      warrantyUntil: hasWarranty ? afterDays(now, warrantyDays) : null,
      updatedAt: now,
      deliveredAt: now,
    } as const
    this.db.update(RepairsTable, changes, eq(RepairsTable.id, repairId))
    // Parts that don't apply are false or empty and get filtered out, so a hand-back with a refund
    // and no comment is noted with the refund alone, without a stray separator.
    const notes = [
      refund > 0 && `Acompte rendu : ${formatMoney(refund)}`,
      credit > 0 && `Reste à payer à crédit : ${formatMoney(credit)}`,
      comment.trim(),
    ]
    this.repairs.addEvent(repairId, { status, note: notes.filter(Boolean).join(' · '), at: now })
    return { saleId: sale?.id ?? null, advanceRefunded: refund, change }
  }

  /** The advance that went out comes in again. */
  cancel(repairId: number, sessionId: number | null): void {
    const repair = this.repairs.repairRow(repairId)
    // Read before the reopening, so the amount is the one held at the time of the hand-back.
    const { depositAmount } = repair
    if (!canBeTakenBack(repair)) throw new Refused('Ce retrait ne peut plus être annulé.')
    if (depositAmount > 0 && sessionId === null) throw new Refused("Ouvrez la caisse pour encaisser l'acompte")
    // Must come before recordAdvance, which refuses a finished repair and adds the amount to
    // whatever deposit the row holds by then.
    reopenRepair(this.db, repairId, 'Retrait annulé')
    if (depositAmount > 0) this.repairs.recordAdvance(repairId, depositAmount, sessionId!)
  }

  private check(
    job: RepairJob,
    { amountReceived }: HandBackChoice,
    figures: HandBackFigures,
    method: PaymentMethod | undefined,
    sessionId: number | null,
  ): void {
    const { credit, refund, change } = figures
    const { customerId } = job.repair
    // A debt has to be attached to an account, so an unpaid rest without a registered customer is
    // refused outright, whatever rights the user has.
    if (credit > 0 && customerId === null)
      throw new Refused('Reste à payer : choisissez un client enregistré pour le crédit')
    // Money in either direction needs a session. Handing back wholly on credit, or with nothing to
    // pay, passes with null.
    if ((amountReceived > 0 || refund > 0) && sessionId === null) throw new Refused('Ouvrez la caisse pour encaisser')
    if (amountReceived > 0 && !method) throw new Refused('Choisissez le moyen de paiement')
    if (change > 0 && !method?.isCash) throw new Refused('La monnaie ne se rend que sur des espèces.')
    // The customer test only narrows the type: a credit without a customer was refused above.
    if (credit === 0 || customerId === null) return
    demandRight('pos.credit_sale', { amount: credit })
    // Granting credit takes one right; granting it despite objections raised by the customer's
    // situation takes a second. The new amount is part of that assessment.
    if (creditReasons(this.credits.situation(customerId), credit).length > 0)
      demandRight('credits.override', { amount: credit })
  }

  /** Its parts have left the stock before. */
  private recordSale(
    job: RepairJob,
    { amountReceived, paymentMethodId }: HandBackChoice,
    { refund, byCreditNote }: HandBackFigures,
    sessionId: number | null,
  ): Sale {
    const userId = currentUserId()
    const { reference, customerId, depositAmount } = job.repair
    // Only the part of the advance that is kept pays for the sale. With 5000 paid in and 2000
    // refunded, 3000 is applied under the house method for advances.
    const applied = depositAmount - refund
    // Loaded separately because loadRepair strips the cost from the lines it returns.
    const costs = this.repairs.itemCosts(job.repair.id)
    const payments: PaymentInput[] = []
    // The till has counted the advance when it came in: here it is no cash.
    if (applied > 0)
      payments.push({ paymentMethodId: this.methods.houseMethodId('acompte'), amount: applied, reference })
    // check() has already refused an amount without a usable method, so the id is present here.
    if (amountReceived > 0)
      payments.push({ paymentMethodId: paymentMethodId!, amount: amountReceived, reference: null })
    // Each repair line becomes a sale line under its own description. Free lines have no product
    // and are booked on the house labour article, and a line without a known cost counts as
    // costing 0.
    const sale = this.sales.createSale({
      cashRegisterId: sessionId,
      customerId,
      userId,
      priceTypeId: this.defaultPriceTypeId(),
      notes: `Réparation ${reference} · ${deviceLabel(job)}`,
      items: job.items.map(({ id, productId, description, ...line }) => ({
        ...withTaxApart(line),
        productId: productId ?? this.products.houseServiceId(repairLabour),
        variantId: null,
        productName: description,
        variantName: null,
        sku: null,
        costPrice: costs.get(id) ?? 0,
        notes: null,
      })),
      payments,
      paidByCreditNote: byCreditNote,
    })
    this.sales.completeSale(sale)
    // Brings the session's totals up to date with the completed sale; without a session there are
    // none to update.
    if (sessionId !== null) this.registers.updateRunningTotals(sessionId)
    return sale
  }

  private defaultPriceTypeId(): number {
    const types = this.db.select().from(PriceTypesTable).all()
    // Falls back on the first price type when none is marked as default. The table must hold at
    // least one row, or reading the id throws.
    return (types.find(({ isDefault }) => isDefault) ?? types[0]!).id
  }
}

function refuseChanged(current: ShownRepair, shown: ShownRepair): void {
  // Compared exactly, with no tolerance: the dialog sends back the values it displayed, and any
  // difference means the repair has moved on since.
  const isSameRepair = current.isReady === shown.isReady && current.balance === shown.balance
  if (isSameRepair && current.creditNote === shown.creditNote) return
  // Reached with the same repair only when the credit note differs, so the message names what the
  // user should look at again.
  const changed = isSameRepair ? 'L’avoir du client' : 'Cette réparation'
  throw new Refused(`${changed} vient de changer : fermez cette fenêtre et vérifiez le montant.`)
}
