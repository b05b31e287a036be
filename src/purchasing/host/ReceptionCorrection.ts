/*
 * Reads a booked delivery back into the form in which it was entered, and books an altered form
 * over it. `entered` gives the reception with the number of corrections so far; `correct` refuses
 * if that number has changed, then puts right the articles, the lines, the orders and the payment,
 * in that order, and logs it. `countedSince` can be asked beforehand which articles have a stock
 * that may already be right. Between calls nothing is kept but the database.
 */
import { and, asc, eq, gt } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { amountTolerance } from '../../common/amounts'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  ActivityLogsTable,
  type Product,
  ProductBatchesTable,
  ProductsTable,
  type Purchase,
  type PurchaseItem,
  PurchaseItemsTable,
  PurchasesTable,
  SupplierPaymentsTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { DeliveredLots } from '../../stock/host/DeliveredLots'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { quantityChanges } from '../quantityChanges'
import {
  handedOverNow,
  type KnownOrder,
  type KnownReception,
  paidAtOnce,
  type Reception,
  type ReceptionLineInput,
} from '../Reception'
import { type PurchaseDetails, PurchasingRepository } from './PurchasingRepository'
import { ReceptionCosts } from './ReceptionCosts'
import { awaitAgain, bookReceipt, bookRests, orderOf, ordersOfRests, receiveAgainstOrder } from './receiveAgainstOrder'
import { takenFromTills } from './takenFromTills'

/** A delivery as it was entered. */
export interface EnteredReception extends KnownReception {
  reference: string
  cameAt: Date
  reception: Reception
  /** What each line's product had cost until then. */
  previousCosts: number[]
  /** In payments of its own. */
  paidSince: number
  /** With which the goods were awaited. */
  orderId?: number
  /** The orders whose rest came with them. */
  earlierOrders: number[]
}

/** A delivery that somebody may be entering again. */
export interface KnownDelivery extends Pick<Purchase, 'id' | 'reference' | 'createdAt' | 'invoiceNumber'> {
  /** Of the last days alone: an invoice follows its goods by no more. */
  lines: ReceptionLineInput[]
}

/** Somebody has counted its shelf since the delivery, or thrown away some of it. */
export interface CountedArticle {
  name: string
  stock: number
}

/**
 * The new row of the purchase, as the repository derives it from a reception.
 */
type PurchaseValues = ReturnType<PurchasingRepository['purchaseOf']>

/** Puts a delivery right that was entered wrongly: everything becomes as if it had been entered so at once. */
export class ReceptionCorrection {
  private readonly purchasing: PurchasingRepository
  private readonly costs: ReceptionCosts
  private readonly stock: StockRepository
  private readonly lots: DeliveredLots
  private readonly registers: CashRegisterRepository

  constructor(private readonly db: AppDatabase) {
    this.purchasing = new PurchasingRepository(db)
    this.costs = new ReceptionCosts(db)
    this.stock = new StockRepository(db)
    this.lots = new DeliveredLots(db)
    this.registers = new CashRegisterRepository(db)
  }

  entered(id: number): EnteredReception {
    const details = this.details(id)
    const { purchase, items } = details
    const paid = paidAtOnce(purchase, details.payments)
    // A payment short of the total by no more than the tolerance still counts as paid in full. One
    // above it, such as 1660 for goods worth 1000, is also given back as `handedOver`.
    const isAllPaid = paid && paid.amount >= purchase.total - amountTolerance
    const taken = takenFromTills(this.db, purchase.reference).find(({ amount }) => amount > 0)
    return {
      id,
      corrections: this.correctionsOf(id),
      reference: purchase.reference,
      cameAt: purchase.createdAt,
      previousCosts: items.map(({ previousCost }) => previousCost),
      paidSince: paidLater(details),
      orderId: orderOf(this.db, id),
      earlierOrders: ordersOfRests(this.db, id),
      reception: {
        supplierId: purchase.supplierId,
        invoiceNumber: purchase.invoiceNumber ?? '',
        notes: purchase.notes ?? '',
        lines: this.enteredLines(details),
        payment: paid ? (isAllPaid ? 'all' : 'partial') : 'credit',
        partPaid: paid?.amount ?? 0,
        handedOver: paid && paid.amount > purchase.total ? paid.amount : undefined,
        paymentMethodId: paid?.paymentMethodId ?? null,
        paymentReference: paid?.reference ?? '',
        cashRegisterId: taken?.cashRegisterId ?? null,
        updateCostPrice: this.werePricesUpdated(details),
      },
    }
  }

  /** The newest first. */
  knownDeliveries(supplierId: number): KnownDelivery[] {
    const first = startOfDay(new Date(), -3)
    return this.purchasing.listPurchases(supplierId).flatMap(({ purchase }) => {
      const { id, reference, createdAt, invoiceNumber, paymentStatus } = purchase
      if (paymentStatus === 'cancelled') return []
      // Details are loaded for recent deliveries alone; older ones keep an empty list.
      const lines = createdAt >= first ? this.enteredLines(this.details(id)) : []
      return { id, reference, createdAt, invoiceNumber, lines }
    })
  }

  private werePricesUpdated({ purchase, items }: PurchaseDetails): boolean {
    return this.costs.wereUpdated(purchase.id, [...new Set(items.map(({ productId }) => productId))])
  }

  /**
   * `entered`, `countedSince` and `correct` read through here, so all three refuse an unknown or
   * cancelled delivery.
   */
  private details(id: number): PurchaseDetails {
    const details = this.purchasing.loadPurchase(id)
    if (!details) throw new Refused('Réception introuvable')
    if (details.purchase.paymentStatus === 'cancelled') throw new Refused('Cette réception est déjà annulée.')
    return details
  }

  /**
   * The log serves as version number: `correct` adds one such entry each time, so log entries that
   * are removed or named otherwise would let an outdated form through.
   */
  private correctionsOf(id: number): number {
    const { action, modelId } = ActivityLogsTable
    const isCorrection = and(eq(action, 'purchase_corrected'), eq(modelId, id))
    return this.db.select().from(ActivityLogsTable).where(isCorrection).all().length
  }

  /** Each line with the lot that it became. */
  private enteredLines({ purchase, items }: PurchaseDetails): ReceptionLineInput[] {
    const { purchaseId, initialQuantity, id } = ProductBatchesTable
    // Lots with an initial quantity of zero are left out, so no line is matched with them.
    const isOfDelivery = and(eq(purchaseId, purchase.id), gt(initialQuantity, 0))
    const lots = this.db.select().from(ProductBatchesTable).where(isOfDelivery).orderBy(asc(id)).all()
    return items.map(({ productId, quantity, unitCost }) => {
      // Lines are not linked to lots; product and initial quantity decide. A lot that was found is
      // removed from the list, so two equal lines get two different lots, the older first. A line
      // without a match has no `lotId`.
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

  /** Of the articles whose quantity these lines correct. */
  countedSince(id: number, lines: ReceptionLineInput[]): CountedArticle[] {
    const changed = quantityChanges(this.details(id).items, lines)
    return [...changed].flatMap(([productId, more]) => {
      // An article whose quantity stays the same needs no question, even if it was counted.
      if (more === 0 || !this.mayBeRight(id, productId, this.lotsAmong(lines, productId))) return []
      return { name: this.product(productId).name, stock: this.stock.stockQuantityOf(productId) }
    })
  }

  /**
   * What was counted since keeps its stock, unless that is to change too. The order is the one that the goods really
   * came for, if any; the rest of `earlier` ones came with them. Answers the reception's id.
   */
  correct(
    { id, corrections }: KnownReception,
    reception: Reception,
    changesCounted = false,
    order?: KnownOrder,
    earlier: number[] = [],
  ): number {
    const details = this.details(id)
    const { purchase, supplier, items } = details
    // Checked before anything is written: two people may have opened the same delivery, and the
    // second would overwrite what the first put right.
    if (this.correctionsOf(id) !== corrections) throw new Refused('Cette réception a été corrigée entre-temps.')
    const values = this.purchasing.purchaseOf(reception, details)
    // Detaches the delivery from its order and keeps that order's id, which decides below how the
    // goods are booked again.
    const orderBefore = awaitAgain(this.db, id)
    // Has to run before the lines are written, as each new line stores what its article had cost
    // until then.
    const previousCosts = this.correctArticles(details, reception, changesCounted)
    this.db.delete(PurchaseItemsTable, eq(PurchaseItemsTable.purchaseId, id))
    // `shift` hands out the costs of an article in the order of its lines, so there must be one
    // for each. The old row id is reused by position; lines beyond the old number have none.
    for (const [index, line] of reception.lines.entries())
      this.purchasing.addItem(id, line, previousCosts.get(line.productId)!.shift()!, items[index]?.id)
    // Goods that stay with the order they had are just booked on it again; another order is
    // received against as a new delivery would be. Without an order the delivery stays detached.
    if (order && order.id === orderBefore) bookReceipt(this.db, order.id, id)
    else if (order) receiveAgainstOrder(this.db, order, id)
    bookRests(this.db, earlier, id)
    const correctPayment = () => this.correctPayment(details, reception, values)
    // Reopened for the supplier from before the correction, who may differ from the new one.
    this.purchasing.reopenPurchases(supplier?.id ?? null, null, correctPayment)
    // This entry also raises the number that `correctionsOf` counts, which makes forms read
    // earlier outdated.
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
  private correctArticles(
    details: PurchaseDetails,
    { lines, updateCostPrice }: Reception,
    changesCounted: boolean,
  ): Map<number, number[]> {
    const { purchase, items } = details
    const { id, reference } = purchase
    // Undefined means that the choice is as before. Otherwise every article has to be worked out
    // again, even where its lines are unchanged.
    const updatesCost = this.werePricesUpdated(details) === updateCostPrice ? undefined : updateCostPrice
    const previousCosts = new Map<number, number[]>()
    // Articles with a change of 0 must be in here too, since `correct` looks up the previous costs
    // of every line.
    for (const [productId, quantity] of quantityChanges(items, lines)) {
      const right = lines.filter(line => line.productId === productId)
      const entered = items.filter(item => item.productId === productId)
      const isSame = updatesCost === undefined && costsTheSame(entered, right)
      // With the same quantities and prices, the stored costs still hold and nothing is
      // recalculated.
      const costs = isSame
        ? entered.map(({ previousCost }) => previousCost)
        : this.costs.correct(productId, id, right, updatesCost)
      previousCosts.set(productId, costs)
      const lots = this.lotsAmong(lines, productId)
      // If the user says that the counted stock is to change too, the count gives no protection.
      const isCounted = !changesCounted && this.mayBeRight(id, productId, lots)
      const change = { productId, reference, notes: 'Réception corrigée', userId: currentUserId() }
      // When the count stands, the whole change is passed as known: from 8 to 10 with 18 counted,
      // the stock stays 18. Otherwise it is applied, less what was found missing: if 10 go back
      // and a count found 3 too few, 7 leave the stock.
      const counted = isCounted
        ? { known: quantity }
        : { known: 0, missing: Math.max(0, -this.costs.countedSince(productId, id).difference) }
      // Called for a change of 0 as well, because a batch number or an expiry date may have been
      // corrected.
      this.lots.correct(id, lots, { ...change, type: 'purchase', quantity }, counted)
    }
    return previousCosts
  }

  /** Whether the stock may be what really came: somebody has counted the shelf since, or thrown some away. */
  private mayBeRight(id: number, productId: number, lots: ReceptionLineInput[]): boolean {
    // The number of counts matters, not their difference: a count that found just what was
    // expected confirms the stock too.
    return this.costs.countedSince(productId, id).times > 0 || this.lots.mayHaveBeenThrownAway(productId, id, lots)
  }

  private lotsAmong(lines: ReceptionLineInput[], id: number): ReceptionLineInput[] {
    const { tracksBatches } = this.product(id)
    // Lines of an article that does not track batches count only if they already have a lot.
    return lines.filter(({ productId, lotId }) => productId === id && (tracksBatches || lotId))
  }

  private product(id: number): Product {
    return this.db.select().from(ProductsTable).where(eq(ProductsTable.id, id)).get()!
  }

  /** What was paid since stays paid: for this delivery or, when it came from somebody else, for others. */
  private correctPayment(details: PurchaseDetails, reception: Reception, right: PurchaseValues): void {
    const { purchase, supplier, payments } = details
    const { purchaseId, id } = SupplierPaymentsTable
    // The first payment is removed and entered again with the right figures, while later ones are
    // kept. That is why the two are told apart before anything changes.
    const entered = paidAtOnce(purchase, payments)
    const paidAtFirst = entered?.amount ?? 0
    const paidSince = paidLater(details)
    if (entered) this.db.delete(SupplierPaymentsTable, eq(id, entered.id))
    this.db.update(PurchasesTable, right, eq(PurchasesTable.id, purchase.id))
    const isSameSupplier = purchase.supplierId === right.supplierId
    // Takes back what this delivery added to the debt: at 1660 with 500 paid at once, 1160 goes.
    // `owe` then adds the new share.
    if (supplier) this.purchasing.changeDebt(supplier.id, paidAtFirst - purchase.total)
    if (supplier && !isSameSupplier) {
      // The first payment is deleted by now, so those still tied to this purchase are later ones.
      // They are detached, and their sum settles other purchases of the old supplier.
      this.db.update(SupplierPaymentsTable, { purchaseId: null }, eq(purchaseId, purchase.id))
      this.purchasing.settlePurchases(supplier.id, null, paidSince)
    }
    // Null when the till's difference was dealt with here; otherwise `owe` would take the money
    // from it a second time.
    const cashRegisterId = this.correctTills(purchase, reception.cashRegisterId, handedOverNow(reception))
    // After a change of supplier the later payments stayed with the old one, so nothing counts as
    // paid since.
    this.purchasing.owe({ ...purchase, ...right }, { ...reception, cashRegisterId }, isSameSupplier ? paidSince : 0)
  }

  /**
   * Tills that have paid for the delivery get or give the difference, unless they are closed: then what really lay in them
   * was counted. Answers the till that is still to pay.
   */
  private correctTills({ reference }: Purchase, paidFrom: number | null, paid: number): number | null {
    const taken = takenFromTills(this.db, reference)
    for (const { cashRegisterId, amount } of taken) {
      // A till that gave 13,360 where 1660 is right gets 1660 - 13,360 = -11,700, booked as money
      // coming in. A till that is no longer the one paying gets back all it gave.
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
    // Also null for a closed till that had paid: it was skipped above and must not be charged
    // afterwards either.
    return taken.some(({ cashRegisterId }) => cashRegisterId === paidFrom) ? null : paidFrom
  }
}

/**
 * Not below zero, even if less is noted as paid than was handed over with the delivery.
 */
const paidLater = ({ purchase, payments }: PurchaseDetails) =>
  Math.max(0, purchase.amountPaid - (paidAtOnce(purchase, payments)?.amount ?? 0))

/**
 * Compares line by line in the given order, so the same lines in another order count as changed
 * and are worked out again.
 */
const costsTheSame = (entered: PurchaseItem[], right: ReceptionLineInput[]) =>
  entered.length === right.length &&
  entered.every(({ quantity, unitCost }, index) => {
    const line = right[index]!
    return quantity === line.quantity && unitCost === line.unitCost
  })
