/*
 * Works out what of a sale can still come back, records a return and books its effects.
 * `findReturnableSale` gives the screen its figures; `createReturn` reads them afresh, refuses if
 * they differ from what the customer was told, and then writes coverages, return, items, stock,
 * debt, credit and drawer in that order. Both go through the same private readers, so that they
 * agree. What is left is worked out from the sale and the returns already stored, so those figures
 * have to be read before the new return is inserted.
 */
import { desc, eq, gte, inArray, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { PromotionRepository } from '../../cart/host/PromotionRepository'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { type SaleDetails, SaleRepository } from '../../checkout/host/SaleRepository'
import { withoutCosts } from '../../checkout/host/SalesHistory'
import { creditNotePart, isInsurerPayment } from '../../checkout/insurerParts'
import { amountTolerance, totalOf } from '../../common/amounts'
import { formatQuantity } from '../../common/format'
import { groupBy } from '../../common/groupBy'
import { quantityTolerance, roundTo3Decimals } from '../../common/quantities'
import { CoverageRepository } from '../../customers/host/CoverageRepository'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import { billedFor } from '../../customers/InsurerBill'
import { insurerDisplayName } from '../../customers/insurers'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { nextDailyReference } from '../../data/db/nextDailyReference'
import { ReturnCreditsTable, ReturnLedgersTable } from '../../data/db/ownTables'
import { queueRowUpdate } from '../../data/db/syncQueue'
import {
  CustomersTable,
  InsurerBillsTable,
  PaymentsTable,
  type Return,
  type ReturnItem,
  ReturnItemsTable,
  ReturnsTable,
  type Sale,
  SaleCoverageItemsTable,
  SaleCoveragesTable,
  type SaleItem,
  SalesTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { paidOtherwise } from '../../till/host/paidOtherwise'
import {
  computeReturnAmounts,
  creditedRefund,
  type ReturnableLine,
  type ReturnComputation,
  type ReturnedCoverage,
  type ReturnedQuantities,
  returnedLineAmounts,
  returnedShares,
  returnRefusal,
  saleLineDiscounts,
} from '../returnAmounts'

/** A sale of which goods come back. */
export interface ReturnableSale {
  details: SaleDetails
  /**
   * Only the lines that still have something to return.
   */
  lines: (ReturnableLine & {
    /** Unless somebody says otherwise. Services have no stock, and the parts of a repair stay in the device. */
    restocks: boolean
    /** Its register says that it came back, and later what became of it. */
    isNarcotic: boolean
    /** Nobody would find it again in its stock. */
    isDeleted: boolean
    /** The number of its lot, when that was taken out of the stock. */
    withdrawnLot?: string
  })[]
  coverages: ReturnedCoverage[]
  /** What the customer's own part of it still comes to. */
  ownPart: number
  ways: ReturnWays
  /** Who has the drawer that cash would come out of; null when none is open. */
  drawerOf: string | null
  /**
   * Zero as well when no drawer would pay.
   */
  drawerHolds: number
}

/** What can still go back the way it came, other than in cash. */
export interface ReturnWays {
  paidOtherwise: number
  paidByCreditNote: number
}

export interface ReturnLineInput {
  saleItemId: number
  quantity: number
  /** The goods go back into the stock. */
  restock: boolean
}

export interface NewReturn extends ReturnTerms {
  saleId: number
  lines: ReturnLineInput[]
  /** As the customer has been told, like the ways that it takes back. */
  refund: number
  /**
   * Compared only when the money goes back the way it came. Left out, the ways count as unchanged.
   */
  ways?: ReturnWays
}

/** What the user says of it. */
export interface ReturnTerms {
  type: Return['type']
  /**
   * What was asked for. The stored return may differ: it has no method when all of it is credited,
   * and `cash` instead of `original` when the customer had paid everything in cash.
   */
  refundMethod: 'cash' | 'original'
  reason: string
  notes: string
}

export interface ReturnEntry {
  return: Return
  items: ReturnItem[]
  /**
   * Null when the joined sale or customer isn't found.
   */
  saleReference: string | null
  customerName: string | null
}

export interface ReturnMonthSummary {
  count: number
  refunded: number
  credited: number
}

const mostListed = 100

/** Goods that customers bring back. The money is handed over at the counter: only debts and credit notes are booked. */
export class ReturnRepository {
  private readonly sales: SaleRepository
  private readonly products: ProductRepository
  private readonly medicines: MedicineRepository
  private readonly stock: StockRepository
  private readonly lots: LotService
  private readonly customers: CustomersRepository
  private readonly coverages: CoverageRepository
  private readonly registers: CashRegisterRepository
  private readonly promotions: PromotionRepository

  constructor(private readonly db: AppDatabase) {
    this.sales = new SaleRepository(db)
    this.products = new ProductRepository(db)
    this.medicines = new MedicineRepository(db)
    this.stock = new StockRepository(db)
    this.lots = new LotService(db)
    this.customers = new CustomersRepository(db)
    this.coverages = new CoverageRepository(db)
    this.registers = new CashRegisterRepository(db)
    this.promotions = new PromotionRepository(db)
  }

  /** By its ticket number. */
  findReturnableSale(reference: string): ReturnableSale | null {
    const typed = reference.trim()
    // Accepts the number as typed or in capitals, so lower case typing finds a reference in
    // capitals.
    const isMeant = inArray(SalesTable.reference, [typed, typed.toUpperCase()])
    const sale = this.db.select().from(SalesTable).where(isMeant).get()
    if (!sale) return null
    // This goes to the screen, so it is loaded without the costs; `createReturn` loads the full
    // details.
    const details = withoutCosts(this.sales.loadSaleDetails(sale))
    const coverages = this.returnedCoverages(details)
    const drawer = this.registers.drawerThatPays(currentUserId(), sale.cashRegisterId)
    return {
      details,
      lines: this.withUsualRestock(this.returnableLines(details), sale.id),
      coverages,
      ownPart: this.ownPart(sale, coverages),
      ways: this.ways(details),
      drawerOf: drawer?.userName ?? null,
      drawerHolds: drawer ? this.registers.buildSessionReport(drawer.register.id).expectedCash : 0,
    }
  }

  private ways(details: Pick<SaleDetails, 'sale' | 'payments'>): ReturnWays {
    return { paidOtherwise: this.paidOtherwise(details.sale.id), paidByCreditNote: this.paidByCreditNote(details) }
  }

  /**
   * Without a return id the largest safe integer is passed, which no real id exceeds.
   * `payFromColleague` passes the id of the return it has just recorded.
   */
  private paidOtherwise(saleId: number, returnId = Number.MAX_SAFE_INTEGER): number {
    return this.db.get<{ left: number }>(sql`select ${paidOtherwise(sql`${saleId}`, sql`${returnId}`)} as left`)!.left
  }

  private paidByCreditNote(details: Pick<SaleDetails, 'sale' | 'payments'>): number {
    const { id, saleId, type, total } = ReturnsTable
    // A return of type `credit` counts with its total, another one with the credit noted beside
    // it, if it has one. SQLite's `total` skips the nulls of the left join and gives 0 when there
    // are no rows.
    const { credited } = this.db.get<{ credited: number }>(sql`
      select total(iif(${eq(type, 'credit')}, ${total}, ${ReturnCreditsTable.amount})) as credited
      from ${ReturnsTable} left join ${ReturnCreditsTable} on ${eq(ReturnCreditsTable.returnId, id)}
      where ${eq(saleId, details.sale.id)}`)!
    // A sale paid in money can also be returned as credit. With nothing paid by credit note and
    // 2000 credited this would be -2000, hence the floor at zero.
    return Math.max(0, creditNotePart(details) - credited)
  }

  private returnableLines({ sale, items }: SaleDetails): ReturnableLine[] {
    // Sums every earlier return of this sale by sale line, since one line can come back in several
    // goes.
    const rows = this.db.all<{ saleItemId: number; quantity: number }>(sql`
      select sale_item_id as saleItemId, sum(quantity) as quantity from ${ReturnItemsTable}
      where return_id in (select id from ${ReturnsTable} where sale_id = ${sale.id}) group by sale_item_id`)
    const returned = new Map(rows.map(({ saleItemId, quantity }) => [saleItemId, quantity]))
    // Worked out over all lines of the sale, before the finished ones are dropped, because the
    // discounts are matched to the lines by their place.
    const discounts = saleLineDiscounts(sale, items, this.promotions.takenOff(sale, items))
    return items.flatMap((item, index) => {
      const returnedQuantity = returned.get(item.id) ?? 0
      // Subtracting fractions leaves traces, such as 0.3 - 0.1 = 0.19999999999999998; rounding
      // gives 0.2 and lets a line that is used up reach zero.
      const returnableQuantity = roundTo3Decimals(item.quantity - returnedQuantity)
      return returnableQuantity > 0 ? { item, discount: discounts[index]!, returnedQuantity, returnableQuantity } : []
    })
  }

  /**
   * Only a suggestion for the screen. `takeBack` follows the choice that is sent, except for
   * narcotics and deleted products.
   */
  private withUsualRestock(lines: ReturnableLine[], saleId: number): ReturnableSale['lines'] {
    const isRepair = this.sales.repairOf(saleId) !== undefined
    return lines.map(line => {
      const { item } = line
      const isDeleted = this.isDeleted(item)
      const withdrawnLot = this.lots.withdrawnLotOf(item.id)
      const restocks = !isRepair && this.hasStock(item) && !isDeleted && withdrawnLot === undefined
      return { ...line, restocks, isNarcotic: this.medicines.isNarcotic(item.productId), isDeleted, withdrawnLot }
    })
  }

  private hasStock({ productId }: SaleItem): boolean {
    return this.products.productRowById(productId)?.trackStock === true
  }

  private isDeleted({ productId }: SaleItem): boolean {
    return Boolean(this.products.productRowById(productId)?.deletedAt)
  }

  /**
   * Describes each insurer's part as the amounts need it. A bill that is no longer a draft adds a
   * refusal. A share that the patient has been charged with in full gets rate 0 and items cut down
   * to what was already returned: with 1001 covered and 501 returned, the item counts for 501 and
   * nothing is left to take back from the insurer.
   */
  private returnedCoverages(details: SaleDetails): ReturnedCoverage[] {
    const rows = this.coverages.coveragesOfSale(details.sale.id)
    return rows.map(({ coverage, insurer }) => {
      // A coverage without a bill asks for id 0, so that it finds none and gets no refusal.
      const isOfBill = eq(InsurerBillsTable.id, coverage.billId ?? 0)
      const bill = this.db.select().from(InsurerBillsTable).where(isOfBill).get()
      const refusal =
        bill && bill.status !== 'draft'
          ? `Article déjà facturé à ${insurerDisplayName(insurer)} (bordereau ${bill.number}) : le retour n'est plus possible.`
          : undefined
      const isCovered = eq(SaleCoverageItemsTable.coverageId, coverage.id)
      const items = this.db.select().from(SaleCoverageItemsTable).where(isCovered).all()
      // Refused as a whole, and owed by the patient since: the insurer has nothing to do with what is left.
      if (this.sales.chargedShare(coverage) >= billedFor(coverage) - amountTolerance)
        return {
          coverageId: coverage.id,
          items: items.map(item => ({ ...item, amount: item.returnedAmount })),
          rate: 0,
        }
      return { coverageId: coverage.id, refusal, items, rate: coverage.rate }
    })
  }

  /**
   * The total less what insurers cover and less the customer's share of earlier returns. For 2000
   * with 1001 covered that is 999; after a return of 1000 of which the insurer bore 501, it is
   * 2000 - 1001 - 499 = 500.
   */
  private ownPart({ id, total }: Sale, coverages: ReturnedCoverage[]): number {
    // Subtotal and tax are used rather than the stored total, because that total leaves out what
    // went to a debt or was credited beside the money.
    const { subtotal, taxAmount, insurerAmount, saleId } = ReturnsTable
    const { returned } = this.db.get<{ returned: number }>(sql`
      select total(${subtotal} + ${taxAmount} - ${insurerAmount}) as returned from ${ReturnsTable}
      where ${eq(saleId, id)}`)!
    const insured = totalOf(coverages.flatMap(({ items }) => items))
    return Math.max(0, total - insured - returned)
  }

  /** What comes back is named alone: prices and taxes are those of the sale. */
  createReturn(wanted: NewReturn): Return {
    // `form` keeps whatever isn't named here and goes on to `insertReturn`, where a field that
    // nobody writes fails to compile.
    const { saleId, lines, refund, ways: told, ...form } = wanted
    const { reason } = form
    const sale = this.sales.saleById(saleId)
    if (!sale) throw new Refused('Vente introuvable')
    if (sale.status === 'cancelled') throw new Refused('Vente annulée : aucun retour possible.')
    const { customerId } = sale
    if (form.type === 'credit' && customerId === null) throw new Refused('Un avoir demande un client sur la vente.')
    const details = this.sales.loadSaleDetails(sale)
    const returnable = this.returnableLines(details)
    // Has to come before the quantities become a map: a line sent twice would silently keep only
    // its last quantity there.
    this.checkReturnableQuantities(details, returnable, lines)

    const quantities: ReturnedQuantities = new Map(lines.map(({ saleItemId, quantity }) => [saleItemId, quantity]))
    const coverages = this.returnedCoverages(details)
    const refusal = returnRefusal(coverages, quantities, returnable)
    if (refusal) throw new Refused(refusal)
    const computation = computeReturnAmounts(sale, returnable, quantities, coverages, this.ownPart(sale, coverages))
    // Read before the return is inserted, since that return uses up part of these ways itself.
    const ways = this.ways(details)
    // Without a figure told beforehand, the present one is compared with itself and hasn't moved.
    const hasMoved = (now: number, before = now) => Math.abs(now - before) > amountTolerance
    const isOtherWay =
      hasMoved(ways.paidOtherwise, told?.paidOtherwise) || hasMoved(ways.paidByCreditNote, told?.paidByCreditNote)
    // A refund in cash doesn't depend on the ways, so a change in them only matters for
    // `original`.
    if (hasMoved(computation.refundAmount, refund) || (form.refundMethod === 'original' && isOtherWay))
      throw new Refused('Le montant à rembourser a changé : vérifiez-le.')
    // The type can change here: a refund that fits entirely on the credit note becomes a credit.
    // Otherwise `credited` is the part beside the money.
    const { type, credited } = creditedRefund(form, computation.refundAmount, ways.paidByCreditNote)
    // Writing starts here, after the last of the refusals above.
    this.lowerCoverages(coverages, quantities, returnable)
    const returnId = this.insertReturn({ ...form, type }, details, computation, credited)
    // Needs the id of the return, which its items and stock movements refer to.
    for (const line of lines) this.takeBack(line, returnId, returnable, reason)
    this.settleDebt(sale, computation.debtDeduction, credited)
    // Read back because the total and the method as stored, not as asked for, decide what leaves a
    // drawer.
    const returned = this.db.select().from(ReturnsTable).where(eq(ReturnsTable.id, returnId)).get()!
    this.payFromColleague(returned, sale)
    return returned
  }

  /** The user's own drawer counts what they pay back by itself; without one the cash comes out of another. */
  private payFromColleague({ id, refundMethod, total, reference, userId }: Return, sale: Sale): void {
    // No method means that everything was credited, so no money leaves any drawer.
    if (refundMethod === null) return
    // For the original way, only what exceeds the other means of payment is cash: 3000 to give
    // back with 2000 paid otherwise makes 1000.
    const cash = refundMethod === 'cash' ? total : total - this.paidOtherwise(sale.id, id)
    const drawer = this.registers.drawerThatPays(userId, sale.cashRegisterId)?.register
    if (!drawer || drawer.userId === userId || cash < amountTolerance) return
    const reason = `Retour ${reference}`
    // The movement is booked on the colleague's drawer, but under the user who paid.
    this.registers.addMovement(drawer.id, { category: 'other_out', amount: cash, reason, reference, userId })
  }

  /**
   * Throws at the first line that can't come back. Nothing has been written at that point.
   */
  private checkReturnableQuantities(
    { items }: SaleDetails,
    returnable: ReturnableLine[],
    lines: ReturnLineInput[],
  ): void {
    if (lines.length === 0) throw new Refused('Veuillez sélectionner au moins un article à retourner')
    const seen = new Set<number>()
    for (const { saleItemId, quantity } of lines) {
      const name = items.find(({ id }) => id === saleItemId)?.productName ?? 'Article'
      // A line that isn't of this sale, or has nothing left, counts as 0 and is refused as already
      // returned.
      const left = returnable.find(({ item }) => item.id === saleItemId)?.returnableQuantity ?? 0
      // Written as a negation so that NaN is refused along with zero and negative quantities.
      if (!(quantity > 0)) throw new Refused(`Quantité invalide pour ${name}`)
      if (left <= 0 || seen.has(saleItemId)) throw new Refused(`${name} : déjà retourné.`)
      // The tolerance lets a quantity pass that exceeds what is left only by a trace of rounding.
      if (quantity > left + quantityTolerance)
        throw new Refused(`${name} : il ne reste que ${formatQuantity(left)} à retourner.`)
      seen.add(saleItemId)
    }
  }

  private lowerCoverages(coverages: ReturnedCoverage[], quantities: ReturnedQuantities, lines: ReturnableLine[]): void {
    // The shares come in the order of the coverages, so their place tells which coverage they
    // belong to.
    for (const [place, shares] of returnedShares(coverages, quantities, lines).entries()) {
      for (const { id, returnedAmount } of shares)
        this.db.update(SaleCoverageItemsTable, { returnedAmount }, eq(SaleCoverageItemsTable.id, id))
      // `share` is what this return adds, while `returnedAmount` of an item is its new sum. So the
      // items are overwritten, and the coverage is raised.
      const total = shares.reduce((sum, { share }) => sum + share, 0)
      if (total <= 0) continue
      const { id, amount, returnedAmount } = SaleCoveragesTable
      const isOwn = eq(id, coverages[place]!.coverageId)
      // Must come before the bills are looked at, since their condition reads the new returned
      // amount: 1001 covered and 1001 returned leaves 0, and the coverage comes off its bill.
      this.db.update(SaleCoveragesTable, { returnedAmount: sql`${returnedAmount} + ${total}` }, isOwn)
      // Of a sale that has come back whole the insurer gets no bill.
      this.coverages.takeOffBills(sql`${isOwn} and ${amount} - ${returnedAmount} <= ${amountTolerance}`, 'pending')
    }
  }

  private insertReturn(
    form: ReturnTerms,
    details: SaleDetails,
    computation: ReturnComputation,
    credited: number,
  ): number {
    const { type, refundMethod, reason, notes, ...unwritten } = form
    // What is sent and not written here doesn't compile.
    unwritten satisfies Record<string, never>
    const { subtotal, taxAmount, insurerShare, refundAmount, debtDeduction } = computation
    // One moment for the reference and the row, so that the day in the number is the day of the
    // return, even around midnight.
    const createdAt = new Date()
    // Of a pure credit the total is itself the credit. Only a refund has a part beside it: 2000
    // with 1000 credited is stored as a total of 1000 and a separate credit of 1000.
    const besideMoney = type === 'refund' ? credited : 0
    // What isn't due stays `false` here and is filtered out when the notes are joined.
    const settled = [
      debtDeduction > 0 && `Déduit de la dette de la vente : ${Math.round(debtDeduction)} F`,
      besideMoney > 0 && `Remis sur l’avoir du client : ${Math.round(besideMoney)} F`,
    ]
    const returnId = this.db.insert(ReturnsTable, {
      reference: nextDailyReference(this.db, ReturnsTable, 'RET', createdAt),
      saleId: details.sale.id,
      customerId: details.sale.customerId,
      userId: currentUserId(),
      type,
      subtotal,
      taxAmount,
      total: refundAmount - besideMoney,
      insurerAmount: insurerShare,
      refundMethod: type === 'credit' ? null : refundMethod === 'cash' || wasPaidInCash(details) ? 'cash' : 'original',
      reason: reason || null,
      notes: [notes.trim(), ...settled].filter(Boolean).join('\n') || null,
      createdAt,
    })
    // The highest payment id at this moment, 0 when there is none. Kept with the return, it tells
    // the payments that were already there from later ones.
    const { lastPayment } = this.db.get<{ lastPayment: number }>(
      sql`select ifnull(max(id), 0) as lastPayment from ${PaymentsTable}`,
    )!
    this.db.insert(ReturnLedgersTable, { returnId, lastPayment })
    if (besideMoney > 0) this.db.insert(ReturnCreditsTable, { returnId, amount: besideMoney })
    return returnId
  }

  private takeBack(
    { saleItemId, quantity, restock, ...unwritten }: ReturnLineInput,
    returnId: number,
    returnable: ReturnableLine[],
    reason: string,
  ): void {
    unwritten satisfies Record<string, never>
    // Surely found, because `checkReturnableQuantities` has refused every line that isn't in this
    // list.
    const returned = returnable.find(({ item }) => item.id === saleItemId)!
    const { item } = returned
    const { productId, variantId, productName, variantName, unitPrice, taxRate } = item
    // A deleted product isn't restocked even if asked, but a narcotic is in either case, so that
    // its register shows the return.
    const restockItem = (restock && !this.isDeleted(item)) || this.medicines.isNarcotic(productId)
    this.db.insert(ReturnItemsTable, {
      returnId,
      saleItemId,
      productId,
      variantId,
      productName,
      variantName,
      quantity,
      unitPrice,
      taxRate,
      ...returnedLineAmounts(returned, quantity),
      reason: reason || null,
      restockItem,
    })
    // Checked only after the item is written: the row keeps the choice, even for a service that
    // has no stock to move.
    if (!restockItem || !this.hasStock(item)) return
    // Stock first, then lots: the lots need the new stock to see how much only fills a gap. From
    // -1, a return of 2 gives 1, and just 1 goes into the lots.
    const stockNow = this.stock.adjustStock({
      productId,
      variantId,
      type: 'return',
      quantity,
      reference: `return:${returnId}`,
      notes: 'Retour client',
      userId: currentUserId(),
    })
    this.lots.restoreSaleItemLots(productId, saleItemId, quantity, stockNow)
  }

  /** A debt that is lowered and a credit note both count for the customer. */
  private settleDebt(sale: Sale, debtDeduction: number, credited: number): void {
    if (debtDeduction > 0) {
      // Based on the sale as read at the start of `createReturn`, so nothing before this may
      // change what is due. A due amount of 1000 lowered by 1000 gives 0 and `paid`; the paid
      // amount stays as it was.
      const dueAmount = sale.dueAmount - debtDeduction
      const paymentStatus = dueAmount <= 0 ? 'paid' : sale.paymentStatus
      this.db.update(SalesTable, { dueAmount, paymentStatus, updatedAt: new Date() }, eq(SalesTable.id, sale.id))
      queueRowUpdate(this.db, 'sales', sale.id, ['amount_paid', 'amount_due', 'payment_status'])
    }
    // A sale without a customer has no balance to change.
    if (sale.customerId === null) return
    if (debtDeduction > 0) this.customers.changeBalance(sale.customerId, debtDeduction)
    // Comes last because a credit note also pays what the customer owes on sales: the debt of this
    // one must be lowered by then, or it would be settled twice.
    if (credited > 0) this.sales.giveCreditNote(sale.customerId, credited)
  }

  /** The newest first. */
  listRecentReturns(): ReturnEntry[] {
    const { id, createdAt, saleId, customerId } = ReturnsTable
    // Left joins keep a return in the list even when its sale or its customer isn't found.
    const rows = this.db
      .select({ return: ReturnsTable, saleReference: SalesTable.reference, customerName: CustomersTable.name })
      .from(ReturnsTable)
      .leftJoin(SalesTable, eq(SalesTable.id, saleId))
      .leftJoin(CustomersTable, eq(CustomersTable.id, customerId))
      .orderBy(desc(createdAt), desc(id))
      .limit(mostListed)
      .all()
    // Fetched apart, because joined items would multiply the rows and the limit would count items
    // instead of returns.
    const items = this.db
      .select()
      .from(ReturnItemsTable)
      .where(sql`${ReturnItemsTable.returnId} ${amongIds(rows.map(row => row.return.id))}`)
      .all()
    const itemsOf = groupBy(items, ({ returnId }) => returnId)
    return rows.map(row => ({ ...row, items: itemsOf.get(row.return.id) ?? [] }))
  }

  monthSummary(now = new Date()): ReturnMonthSummary {
    // The first of the month at midnight, local time. There is no upper end, so a past month given
    // as `now` would include everything since.
    const firstDay = new Date(now.getFullYear(), now.getMonth(), 1)
    const { id, type, total, createdAt } = ReturnsTable
    const isCredit = eq(type, 'credit')
    // A return split between money and credit note counts once, but adds to both sums: its total
    // to `refunded`, the amount beside it to `credited`.
    return this.db.get(sql`
      select count(*) as count, total(iif(${isCredit}, 0, ${total})) as refunded,
        total(iif(${isCredit}, ${total}, ${ReturnCreditsTable.amount})) as credited
      from ${ReturnsTable} left join ${ReturnCreditsTable} on ${eq(ReturnCreditsTable.returnId, id)}
      where ${gte(createdAt, firstDay)}`)!
  }
}

/** The same way back is then out of the drawer. */
function wasPaidInCash({ payments }: SaleDetails): boolean {
  // The insurer's payments are left aside: they don't decide how the customer gets their own part
  // back.
  const own = payments.filter(line => !isInsurerPayment(line))
  // `every` is true of an empty list, so a sale without any payment of the customer's own needs
  // the check on the length.
  return own.length > 0 && own.every(({ method }) => method.isCash)
}
