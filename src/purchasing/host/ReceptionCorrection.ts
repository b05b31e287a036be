import { and, asc, eq, gt } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { amountTolerance, sum } from '../../common/amounts'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  ActivityLogsTable,
  ProductBatchesTable,
  ProductsTable,
  type Purchase,
  PurchaseItemsTable,
  PurchasesTable,
  SupplierPaymentsTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { type KnownReception, paidAtOnce, type Reception, type ReceptionLineInput } from '../Reception'
import { type PurchaseDetails, PurchasingRepository } from './PurchasingRepository'
import { ReceptionCosts } from './ReceptionCosts'
import { awaitAgain, bookReceipt } from './receiveAgainstOrder'
import { takenFromTills } from './takenFromTills'

/** A delivery as it was entered. */
export interface EnteredReception extends KnownReception {
  reference: string
  reception: Reception
  /** What each line's product had cost until then. */
  previousCosts: number[]
}

type PurchaseValues = ReturnType<PurchasingRepository['purchaseOf']>

/** Puts a delivery right that was entered wrongly: everything becomes as if it had been entered so at once. */
export class ReceptionCorrection {
  private readonly purchasing: PurchasingRepository
  private readonly costs: ReceptionCosts
  private readonly lots: LotService
  private readonly registers: CashRegisterRepository

  constructor(private readonly db: AppDatabase) {
    this.purchasing = new PurchasingRepository(db)
    this.costs = new ReceptionCosts(db)
    this.lots = new LotService(db)
    this.registers = new CashRegisterRepository(db)
  }

  entered(id: number): EnteredReception {
    const details = this.details(id)
    const { purchase, items } = details
    const paid = paidAtOnce(purchase, details.payments)
    const isAllPaid = paid && paid.amount >= purchase.total - amountTolerance
    const taken = takenFromTills(this.db, purchase.reference).find(({ amount }) => amount > 0)
    return {
      id,
      corrections: this.correctionsOf(id),
      reference: purchase.reference,
      previousCosts: items.map(({ previousCost }) => previousCost),
      reception: {
        supplierId: purchase.supplierId,
        invoiceNumber: purchase.invoiceNumber ?? '',
        notes: purchase.notes ?? '',
        lines: this.enteredLines(details),
        payment: paid ? (isAllPaid ? 'all' : 'partial') : 'credit',
        partPaid: paid?.amount ?? 0,
        paymentMethodId: paid?.paymentMethodId ?? null,
        paymentReference: paid?.reference ?? '',
        cashRegisterId: taken?.cashRegisterId ?? null,
        updateCostPrice: this.werePricesUpdated(details),
      },
    }
  }

  private werePricesUpdated({ purchase, items }: PurchaseDetails): boolean {
    return this.costs.wereUpdated(purchase.id, [...new Set(items.map(({ productId }) => productId))])
  }

  private details(id: number): PurchaseDetails {
    const details = this.purchasing.loadPurchase(id)
    if (!details) throw new Refused('Réception introuvable')
    if (details.purchase.paymentStatus === 'cancelled') throw new Refused('Cette réception est déjà annulée.')
    return details
  }

  private correctionsOf(id: number): number {
    const { action, modelId } = ActivityLogsTable
    const isCorrection = and(eq(action, 'purchase_corrected'), eq(modelId, id))
    return this.db.select().from(ActivityLogsTable).where(isCorrection).all().length
  }

  /** Each line with the lot that it became. */
  private enteredLines({ purchase, items }: PurchaseDetails): ReceptionLineInput[] {
    const { purchaseId, initialQuantity, id } = ProductBatchesTable
    const isOfDelivery = and(eq(purchaseId, purchase.id), gt(initialQuantity, 0))
    const lots = this.db.select().from(ProductBatchesTable).where(isOfDelivery).orderBy(asc(id)).all()
    return items.map(({ productId, quantity, unitCost }) => {
      const place = lots.findIndex(lot => lot.productId === productId && lot.initialQuantity === quantity)
      const lot = place < 0 ? undefined : lots.splice(place, 1)[0]
      const { batchNumber, expiryDate } = lot ?? {}
      return {
        productId,
        quantity,
        unitCost,
        batchNumber: batchNumber ?? '',
        expiryDate: expiryDate ?? undefined,
        lotId: lot?.id,
      }
    })
  }

  /** Answers the reception's id. */
  correct({ id, corrections }: KnownReception, reception: Reception): number {
    const details = this.details(id)
    const { purchase, supplier, items } = details
    if (this.correctionsOf(id) !== corrections) throw new Refused('Cette réception a été corrigée entre-temps.')
    const values = this.purchasing.purchaseOf(reception, items)
    const orderId = awaitAgain(this.db, id)
    const previousCosts = this.correctArticles(details, reception)
    this.db.delete(PurchaseItemsTable, eq(PurchaseItemsTable.purchaseId, id))
    for (const [index, line] of reception.lines.entries())
      this.purchasing.addItem(id, line, previousCosts.get(line.productId)!.shift()!, items[index]?.id)
    if (orderId !== undefined) bookReceipt(this.db, orderId, id)
    this.correctPayment(details, reception, values)
    logActivity(this.db, {
      action: 'purchase_corrected',
      userId: currentUserId(),
      model: 'purchases',
      modelId: id,
      oldValues: {
        total: purchase.total,
        amountPaid: purchase.amountPaid,
        items: items.map(({ productName, quantity, unitCost }) => ({ productName, quantity, unitCost })),
      },
      newValues: { reference: purchase.reference, supplier: supplier?.name, total: values.total },
    })
    return id
  }

  /** Answers what each article had cost before each of its lines. */
  private correctArticles(details: PurchaseDetails, { lines, updateCostPrice }: Reception): Map<number, number[]> {
    const { purchase, items } = details
    const { id, reference } = purchase
    const updatesCost = this.werePricesUpdated(details) === updateCostPrice ? undefined : updateCostPrice
    const productIds = new Set([...items, ...lines].map(({ productId }) => productId))
    const previousCosts = new Map<number, number[]>()
    for (const productId of productIds) {
      const right = lines.filter(line => line.productId === productId)
      const entered = items.filter(item => item.productId === productId)
      const [before, now] = [entered, right].map(lines => sum(lines.map(({ quantity }) => quantity)))
      previousCosts.set(productId, this.costs.correct(productId, id, right, updatesCost))
      const quantity = now! - before!
      const lots = this.tracksBatches(productId) ? right : right.filter(({ lotId }) => lotId)
      // Who looked at the shelf since has found what really came.
      const counted = this.costs.countedSince(productId, id).times > 0 ? quantity : 0
      const change = { productId, reference, notes: 'Réception corrigée', userId: currentUserId() }
      this.lots.correctDelivery(id, lots, { ...change, type: 'purchase', quantity }, counted)
    }
    return previousCosts
  }

  private tracksBatches(productId: number): boolean {
    return this.db.select().from(ProductsTable).where(eq(ProductsTable.id, productId)).get()!.tracksBatches
  }

  /** What was paid since stays paid: for this delivery or, when it came from somebody else, for others. */
  private correctPayment(details: PurchaseDetails, reception: Reception, right: PurchaseValues): void {
    const { purchase, supplier, payments } = details
    const { purchaseId, id } = SupplierPaymentsTable
    const entered = paidAtOnce(purchase, payments)
    const paidAtFirst = entered?.amount ?? 0
    const paidSince = purchase.amountPaid - paidAtFirst
    if (entered) this.db.delete(SupplierPaymentsTable, eq(id, entered.id))
    this.db.update(PurchasesTable, right, eq(PurchasesTable.id, purchase.id))
    const isSameSupplier = purchase.supplierId === right.supplierId
    if (supplier) this.purchasing.changeDebt(supplier.id, paidAtFirst - purchase.total)
    if (supplier && !isSameSupplier) {
      this.db.update(SupplierPaymentsTable, { purchaseId: null }, eq(purchaseId, purchase.id))
      this.purchasing.settlePurchases(supplier.id, null, paidSince)
    }
    const cashRegisterId = this.correctTills(purchase, reception.cashRegisterId, right.amountPaid)
    this.purchasing.owe({ ...purchase, ...right }, { ...reception, cashRegisterId }, isSameSupplier ? paidSince : 0)
  }

  /**
   * Tills that have paid for the delivery get or give the difference, unless they are closed: then what really lay in them
   * was counted. Answers the till that is still to pay.
   */
  private correctTills({ reference }: Purchase, paidFrom: number | null, paid: number): number | null {
    const taken = takenFromTills(this.db, reference)
    for (const { cashRegisterId, amount } of taken) {
      const missing = (cashRegisterId === paidFrom ? paid : 0) - amount
      if (missing === 0 || this.registers.findRegister(cashRegisterId)?.status !== 'open') continue
      this.registers.addMovement(cashRegisterId, {
        category: missing > 0 ? 'supplier' : 'other_in',
        amount: Math.abs(missing),
        reason: `Correction ${reference}`,
        reference,
        userId: currentUserId(),
      })
    }
    return taken.some(({ cashRegisterId }) => cashRegisterId === paidFrom) ? null : paidFrom
  }
}
