/*
 * Reverses what recording a sale has set in motion: stock, insurer coverage, drawers, credit note,
 * promotion, quote, table order and the customer's debt. cancelSale checks the approval and the
 * state of the sale before its first write, then works from the row as it was read at the start.
 * foresee applies the same checks and runs the same payBack in a transaction that it rolls back,
 * so the forecast and the real cancellation reckon alike. The drawers' share is found by comparing
 * their reports before and after the sale is marked as cancelled, which is why payBack itself sets
 * the status.
 */
import { and, eq, gte } from 'drizzle-orm'
import { approvedBy } from '../../auth/host/approvals'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { PromotionRepository } from '../../cart/host/PromotionRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { amountTolerance } from '../../common/amounts'
import { startOfDay } from '../../common/days'
import { CoverageRepository } from '../../customers/host/CoverageRepository'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import { insurerDisplayName } from '../../customers/insurers'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { queueRowUpdate } from '../../data/db/syncQueue'
import {
  type DiningOrder,
  DiningOrdersTable,
  DiningTablesTable,
  InsurerBillsTable,
  QuotesTable,
  ReturnsTable,
  type Sale,
  type SaleItem,
  SalesTable,
} from '../../data/db/tables'
import { recordingKey } from '../../link/host/pages'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { type CashSessionReport, takenBy } from '../../till/CashSessionReport'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { creditNotePart } from '../insurerParts'
import { cashBack, cashFrom, type MoneyBack, otherMoneyBack, sentBack } from '../moneyBack'
import { reopenRepair } from './reopenRepair'
import { SaleRepository } from './SaleRepository'

export interface SaleCancellationResult {
  reference: string
  /** Lines of the sale, whether or not their stock has changed. */
  lineCount: number
  /**
   * Cash first, by the drawer it comes from, then what goes back by other means.
   */
  moneyBack: MoneyBack[]
}

/** What a cancellation will do. */
export interface CancellationConsequences {
  /**
   * True whenever no repair was billed with the sale, even if none of its products has its stock
   * tracked.
   */
  goesBackIntoStock: boolean
  reopensOrder: boolean
  moneyBack: MoneyBack[]
}

/** Undoes a sale as a whole. Its payments stay: what has been paid is handed back at the counter, as the answer says. */
export class SaleCancellation {
  private readonly sales: SaleRepository
  private readonly products: ProductRepository
  private readonly stock: StockRepository
  private readonly lots: LotService
  private readonly coverages: CoverageRepository
  private readonly customers: CustomersRepository
  private readonly registers: CashRegisterRepository
  private readonly promotions: PromotionRepository

  constructor(private readonly db: AppDatabase) {
    this.sales = new SaleRepository(db)
    this.products = new ProductRepository(db)
    this.stock = new StockRepository(db)
    this.lots = new LotService(db)
    this.coverages = new CoverageRepository(db)
    this.customers = new CustomersRepository(db)
    this.registers = new CashRegisterRepository(db)
    this.promotions = new PromotionRepository(db)
  }

  /** Under the key for which a manager has typed the PIN. */
  cancelSale(saleId: number, reasonText: string): SaleCancellationResult {
    const userId = currentUserId()
    const reason = reasonText.trim()
    if (!reason) throw new Refused("Veuillez indiquer le motif de l'annulation")
    // Without a key there is no approval to look up, and the cancellation is refused like one
    // without a PIN.
    const key = recordingKey()
    const authorizedBy = key && approvedBy(this.db, userId, 'sales.cancel', { key })
    if (!authorizedBy) throw new Refused("Autorisation d'un responsable requise")
    // This copy keeps the old status and debt while the row changes below; the log and the
    // customer's account rely on that.
    const sale = this.cancellable(saleId)
    const items = this.sales.itemsOf(saleId)
    this.coverages.cancelSaleCoverages(saleId)
    // Parts fitted in a repair aren't restocked: the repair is reopened with a note instead.
    // foresee tells the two cases apart in the same way.
    const repair = this.sales.repairOf(saleId)
    if (repair) {
      const note = `Vente ${sale.reference} annulée (${reason}). Les pièces ne sont pas remises en stock.`
      reopenRepair(this.db, repair.id, note)
    } else for (const item of items) this.restock(item, sale, userId)

    // Notes "Livrer" and reason "Erreur" become "Livrer", then "[ANNULÉE] Erreur" on a new line.
    // Without earlier notes, trim removes the leading line break.
    const notes = `${sale.notes ?? ''}\n[ANNULÉE] ${reason}`.trim()
    // Has to come before giveBackCreditNote. That pays the customer's debts on completed sales,
    // and this sale would be among them until payBack has marked it as cancelled.
    const moneyBack = this.payBack(sale)
    this.giveBackCreditNote(sale)
    this.db.update(SalesTable, { notes, updatedAt: new Date() }, eq(SalesTable.id, saleId))
    // The status was written in payBack and the notes just now; both are queued here together.
    queueRowUpdate(this.db, 'sales', saleId, ['status', 'notes'])
    this.promotions.takeBackUse(saleId)
    // Its quote can be sold again.
    this.db.update(QuotesTable, { status: 'selling', saleId: null }, eq(QuotesTable.saleId, saleId))
    const order = this.servedOrderOf(saleId)
    if (order) this.reopenOrder(order)
    const { customerId, dueAmount, total, reference, status } = sale
    // The counterpart of completeSale with the signs turned: a sale of 10000 with 4000 still due
    // takes 4000 and 10000 off again.
    if (customerId !== null && dueAmount > 0) this.customers.addCreditSale(customerId, -dueAmount, -total)
    logActivity(this.db, {
      action: 'sale_cancelled',
      userId,
      model: 'sales',
      modelId: saleId,
      oldValues: { status, reference, total },
      newValues: { status: 'cancelled', reason, authorizedBy },
    })
    return { reference, lineCount: items.length, moneyBack }
  }

  /**
   * Returns the part that was paid by credit note to the customer's balance, where it first
   * settles debts on other sales.
   */
  private giveBackCreditNote(sale: Sale): void {
    const used = creditNotePart(this.sales.loadSaleDetails(sale))
    if (sale.customerId !== null && used > 0) this.sales.giveCreditNote(sale.customerId, used)
  }

  /** Of today: the guests may still be there. */
  private servedOrderOf(saleId: number): DiningOrder | undefined {
    // An order closed before today, or with no closing time, doesn't match. It stays as it is, and
    // the sale is cancelled all the same.
    const { saleId: ofSale, closedAt } = DiningOrdersTable
    const isOfToday = and(eq(ofSale, saleId), gte(closedAt, startOfDay(new Date())))
    return this.db.select().from(DiningOrdersTable).where(isOfToday).get()
  }

  /** Where others have sat down since, it waits among those to take away. */
  private reopenOrder({ id, tableId }: DiningOrder): void {
    const orders = DiningOrdersTable
    const isServed = and(eq(orders.tableId, tableId ?? 0), eq(orders.status, 'open'))
    const isItsTable = eq(DiningTablesTable.id, tableId ?? 0)
    const table = this.db.select().from(DiningTablesTable).where(isItsTable).get()
    // Must be asked before the update below, or the reopened order would itself make the table
    // look taken. A table that is no longer active counts as not free.
    const isFree = table?.isActive && !this.db.select().from(orders).where(isServed).get()
    const elsewhere = { orderType: 'takeaway', tableId: null, customerName: `Table ${table?.name}` } as const
    const open = { status: 'open', saleId: null, closedAt: null, updatedAt: new Date() } as const
    // On a free table the order returns to its place. If table "4" is taken, it becomes a takeaway
    // order for "Table 4". Without a table, its type and name stay as they were.
    this.db.update(orders, { ...open, ...(table && !isFree && elsewhere) }, eq(orders.id, id))
  }

  /** Each open drawer gives back what it took for the sale. What a closed one took comes out of another. */
  private payBack(sale: Sale): MoneyBack[] {
    // Cancelling lowers what the open drawers should hold by what they took for this sale; the
    // rest was taken by closed ones. Say 5000 was paid in cash and the open drawers fall from
    // 20000 to 17000: they account for 3000, and the other 2000 is booked as a movement out of an
    // open drawer.
    const details = this.sales.loadSaleDetails(sale)
    const cash = cashBack(details)
    const before = this.registers.openDrawers()
    this.db.update(SalesTable, { status: 'cancelled' }, eq(SalesTable.id, sale.id))
    const after = this.registers.openDrawers()
    this.takeFromDrawer(sale, cash - totalCash(before) + totalCash(after))
    for (const { method, amount } of sentBack(details)) {
      // The same sum for each method other than cash, noted as a refund because no drawer can hand
      // it out.
      const closedTook = amount - totalBy(method, before) + totalBy(method, after)
      if (closedTook > amountTolerance) this.registers.noteRefund(currentUserId(), method, closedTook)
    }

    let left = cash
    // Read a third time, so that the movement just booked is included. The drawers are matched
    // with `before` by place, which needs the same drawers in the same order.
    const parts = this.registers.openDrawers().map(({ expectedCash, userName = '' }, index): MoneyBack => {
      const held = before[index]!.expectedCash
      // In the example, a drawer going from 12000 to 9000 gives 3000 and leaves 2000; one going
      // from 8000 to 6000 gives that. A drawer that holds more than before gives nothing and
      // doesn't change what is left.
      const amount = Math.min(left, held - expectedCash)
      left -= Math.max(0, amount)
      return cashFrom(userName, held, amount)
    })
    // Cash for which no open drawer could be found is still owed to the customer, so it is listed
    // without a name. When nothing is left, the filter drops this part.
    parts.push(cashFrom(null, 0, left))
    return [...parts.filter(({ amount }) => amount > amountTolerance), ...otherMoneyBack(details)]
  }

  private takeFromDrawer({ reference, cashRegisterId }: Sale, amount: number): void {
    const userId = currentUserId()
    const drawer = this.registers.drawerThatPays(userId, cashRegisterId)?.register
    // With no drawer to pay, nothing is booked and the amount ends up in the nameless part of
    // payBack. Less than the tolerance is only rounding.
    if (!drawer || amount < amountTolerance) return
    const reason = `Annulation ${reference}`
    this.registers.addMovement(drawer.id, { category: 'other_out', amount, reason, reference, userId })
  }

  /** Refuses what can't be undone as a whole. The parts of a repair stay in the device. */
  foresee(saleId: number): CancellationConsequences {
    // Throws the same refusals as cancelSale, but needs neither a reason nor an approval.
    const sale = this.cancellable(saleId)
    return {
      goesBackIntoStock: !this.sales.repairOf(saleId),
      reopensOrder: this.servedOrderOf(saleId) !== undefined,
      moneyBack: this.foreseeMoneyBack(sale),
    }
  }

  /** By trying it out: what each drawer holds of a sale is worked out by the tills alone. */
  private foreseeMoneyBack(sale: Sale): MoneyBack[] {
    // Carries the result out and is also what gets thrown, so the catch can tell the intended
    // rollback from a real error by identity.
    const trial = { moneyBack: [] as MoneyBack[] }
    try {
      this.db.transaction(() => {
        trial.moneyBack = this.payBack(sale)
        // Undoes the status, the drawer movement and the refund notes that payBack has written.
        // Without it, looking at the consequences would cancel the sale.
        throw trial
      })
    } catch (error) {
      if (error !== trial) throw error
    }
    return trial.moneyBack
  }

  private cancellable(saleId: number): Sale {
    const sale = this.sales.saleById(saleId)
    if (!sale) throw new Refused('Vente introuvable')
    if (sale.status === 'cancelled') throw new Refused('Cette vente est déjà annulée')
    // Only completed returns stand in the way.
    const isReturned = and(eq(ReturnsTable.saleId, saleId), eq(ReturnsTable.status, 'completed'))
    if (this.db.select().from(ReturnsTable).where(isReturned).get())
      throw new Refused('Cette vente a déjà des retours : faites un retour des articles restants au lieu de l’annuler.')
    // One insurer's bill is enough to block the whole sale, even if the others haven't been
    // billed.
    for (const { coverage, insurer } of this.coverages.coveragesOfSale(saleId)) {
      const bill = this.sentBill(coverage.billId)
      if (bill)
        throw new Refused(
          `Vente déjà envoyée à ${insurerDisplayName(insurer)} sur le bordereau ${bill.number} : elle ne peut plus être annulée.`,
        )
    }
    return sale
  }

  /**
   * Every status but draft counts as sent. No bill, a missing one and a draft all give undefined,
   * which leaves the sale cancellable.
   */
  private sentBill(billId: number | null) {
    if (billId === null) return undefined
    const bill = this.db.select().from(InsurerBillsTable).where(eq(InsurerBillsTable.id, billId)).get()
    return bill?.status === 'draft' ? undefined : bill
  }

  /**
   * Does nothing for a product that is gone or whose stock isn't tracked, as takeFromStock took
   * nothing for such a line either.
   */
  private restock({ id, productId, variantId, quantity }: SaleItem, { reference }: Sale, userId: number): void {
    if (!this.products.productRowById(productId)?.trackStock) return
    const notes = `Annulation vente ${reference}`
    const movement = { productId, variantId, quantity, reference, notes, userId }
    // The stock has to be adjusted first, since restoring the lots needs the new level that this
    // returns.
    const stockNow = this.stock.adjustStock({ ...movement, type: 'return' })
    this.lots.restoreSaleItemLots(productId, id, quantity, stockNow)
  }
}

/**
 * Zero when no drawer is open, so payBack then treats the whole amount as taken by closed ones.
 */
const totalCash = (drawers: { expectedCash: number }[]) =>
  drawers.reduce((sum, { expectedCash }) => sum + expectedCash, 0)

const totalBy = (method: string, drawers: CashSessionReport[]) =>
  drawers.reduce((sum, drawer) => sum + takenBy(method, drawer), 0)
