/*
 * Gathers what insurers owe for completed sales into bills and follows those bills through
 * sending, payment, refusal and correction. Coverage rows start out pending; createBill ties them
 * to a bill, markSent gives that bill its due date, and payments and refusals are then held
 * against what is still outstanding. Bill figures are added up from coverages and payments at each
 * read, so a later bill() shows whatever was just written. Methods that act on figures a user has
 * seen take them back as an argument and refuse when the database has moved on.
 */
import { and, asc, desc, eq, getTableColumns, gte, max, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { userNames } from '../../auth/host/userNames'
import type { SaleRepository } from '../../checkout/host/SaleRepository'
import { amountTolerance, sum } from '../../common/amounts'
import { afterDays } from '../../common/days'
import { formatCount, formatMoney, plural } from '../../common/format'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import {
  InsurerBillsTable,
  type InsurerPayment,
  InsurerPaymentsTable,
  InsurersTable,
  ReturnItemsTable,
  ReturnsTable,
  type SaleCoverage,
  SaleCoverageItemsTable,
  SaleCoveragesTable,
  SalesTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import {
  type CoverageRow,
  type InsuranceSummary,
  type InsurerBillDetails,
  type InsurerBillSummary,
  isOverdue,
  isSettled,
  netCovered,
  outstanding,
  type PendingCoverageGroup,
  type TakenBackRefusal,
} from '../InsurerBill'
import { revokedNote } from '../revokedNote'
import { CoverageRepository } from './CoverageRepository'

export type BillPayment = Pick<InsurerPayment, 'method' | 'reference' | 'paidOn' | 'amount'>

/**
 * The amount is one further refusal, added to what was refused of the same sale before, not the
 * new total.
 */
export interface Refusal {
  amount: number
  reason: string
  /** It becomes the patient's debt instead of the shop's loss. */
  isClaimed: boolean
}

/** What the insurer knows a sale by. */
export type CoverageNumbers = Partial<Pick<SaleCoverage, 'voucherNumber' | 'memberNumber' | 'holderName'>>

const coverage = SaleCoveragesTable
/**
 * What the insurer covers after returned goods, leaving refusals aside. It is bare SQL on the
 * coverages table, so a query that uses it, or isPending below, must have that table in its from
 * or joins.
 */
const left = sql`(${coverage.amount} - ${coverage.returnedAmount})`

/** Waits for its bill. */
const isPending = sql`${coverage.status} = 'pending' and ${left} > ${amountTolerance} and ${SalesTable.status} = 'completed'`

/** What insurers owe is gathered into bills, which are sent, paid, and refused in part. */
export class InsurerBillCalls {
  private readonly coverages: CoverageRepository

  constructor(
    private readonly db: AppDatabase,
    private readonly sales: SaleRepository,
    private readonly shop: ShopIdentity,
    private readonly documents: PdfDocuments,
  ) {
    this.coverages = new CoverageRepository(db)
  }

  coveragesOfSale(saleId: number): CoverageRow[] {
    return this.coverages.coveragesOfSale(saleId)
  }

  /** The insurer who owes most comes first. */
  pendingByInsurer(): PendingCoverageGroup[] {
    // total() gives 0.0 where sum() would give null. The raw min() goes through the column's own
    // mapping, or `since` would arrive as the stored value instead of a date. `lastCoverageId`
    // marks the newest coverage counted here, and createBill later takes nothing above it. An
    // insurer with nothing pending has no group at all.
    return this.db
      .select({
        insurer: InsurersTable,
        count: sql<number>`count(*)`,
        total: sql<number>`total(${left})`.as('owed'),
        since: sql`min(${SalesTable.createdAt})`.mapWith(SalesTable.createdAt),
        lastCoverageId: sql<number>`max(${coverage.id})`,
      })
      .from(coverage)
      .innerJoin(InsurersTable, eq(InsurersTable.id, coverage.insurerId))
      .innerJoin(SalesTable, eq(SalesTable.id, coverage.saleId))
      .where(isPending)
      .groupBy(coverage.insurerId)
      .orderBy(desc(sql`owed`))
      .all()
  }

  /**
   * isPending also tests the status of the sale, so the query that receives it has to join the
   * sales table.
   */
  pendingOf(insurerId: number): CoverageRow[] {
    return this.coverages.coverages(and(isPending, eq(coverage.insurerId, insurerId)))
  }

  summary(): InsuranceSummary {
    const now = new Date()
    const groups = this.pendingByInsurer()
    const bills = this.bills()
    const owedOn = (bills: InsurerBillSummary[]) => sum(bills.map(outstanding))
    // The month starts at local midnight on its first day, and there is no upper bound. An
    // aggregate without grouping gives one row even when no payment matches, which is what the `!`
    // relies on. Revoked payments are kept with an amount of zero and add nothing.
    const received = this.db.get<{ amount: number }>(sql`
      select total(amount) as amount from ${InsurerPaymentsTable}
      where ${InsurerPaymentsTable.paidOn} >= ${new Date(now.getFullYear(), now.getMonth(), 1)}`)!
    return {
      toBill: sum(groups.map(({ total }) => total)),
      pendingCount: sum(groups.map(({ count }) => count)),
      expected: owedOn(bills.filter(bill => !isSettled(bill))),
      overdue: owedOn(bills.filter(bill => isOverdue(bill, now))),
      receivedThisMonth: received.amount,
    }
  }

  /** The newest first. */
  bills(): InsurerBillSummary[] {
    return this.summaries().orderBy(desc(InsurerBillsTable.id)).all()
  }

  bill(id: number): InsurerBillDetails {
    // The same ending serves the coverages' billId and the bill's own id, so the totals are worked
    // out for this one bill only.
    const summary = this.summaries(sql`= ${id}`).get()
    if (!summary) throw new Refused('Bordereau introuvable')
    // Revoked payments stay in this list, with an amount of zero. The id settles the order of
    // payments made on the same day.
    const payments = this.db
      .select()
      .from(InsurerPaymentsTable)
      .where(eq(InsurerPaymentsTable.billId, id))
      .orderBy(asc(InsurerPaymentsTable.paidOn), asc(InsurerPaymentsTable.id))
      .all()
    return { ...summary, coverages: this.coverages.coverages(eq(coverage.billId, id)), payments }
  }

  /** `which` ends a condition on the bills' ids. The sales of a bill are gone through once for all its figures. */
  private summaries(which = sql`is not null`) {
    const { id } = InsurerBillsTable
    // Coverages are added up per bill before the join. The default ending, `is not null`, keeps
    // out coverages that are on no bill, yet matches every bill by its id.
    const covered = this.db
      .select({
        billId: coverage.billId,
        count: sql<number>`count(*)`.as('covered'),
        billedAmount: sql<number>`total(${coverage.amount} - ${coverage.returnedAmount})`.as('billed'),
        rejectedAmount: sql<number>`total(${coverage.rejectedAmount})`.as('rejected'),
      })
      .from(coverage)
      .where(sql`${coverage.billId} ${which}`)
      .groupBy(coverage.billId)
      .as('covered')
    // Payments are totalled in a subquery of their own: joined as rows, they would repeat the bill
    // once for each payment. The left join keeps bills that no longer have a coverage, with zeros
    // for their figures.
    return this.db
      .select({
        bill: getTableColumns(InsurerBillsTable),
        insurer: getTableColumns(InsurersTable),
        // Its only sale may have been cancelled.
        count: sql<number>`ifnull(${covered.count}, 0)`,
        billedAmount: sql<number>`ifnull(${covered.billedAmount}, 0.0)`,
        rejectedAmount: sql<number>`ifnull(${covered.rejectedAmount}, 0.0)`,
        paidAmount: sql<number>`(select total(amount) from ${InsurerPaymentsTable}
          where ${InsurerPaymentsTable.billId} = ${id})`,
      })
      .from(InsurerBillsTable)
      .innerJoin(InsurersTable, eq(InsurersTable.id, InsurerBillsTable.insurerId))
      .leftJoin(covered, eq(covered.billId, id))
      .where(sql`${id} ${which}`)
  }

  /** Gives the id of the bill. Sales that have come since the group was shown wait for the next one. */
  createBill({ insurer, lastCoverageId }: PendingCoverageGroup, excluded: number[]): number {
    // Pending coverages are read anew, so one that was billed or cancelled since the group was
    // shown drops out by itself. With a lastCoverageId of 40, a sale covered under id 41 stays
    // pending.
    const rows = this.pendingOf(insurer.id).filter(
      ({ coverage }) => coverage.id <= lastCoverageId && !excluded.includes(coverage.id),
    )
    // This must come before the dates: Math.min of nothing is Infinity, which makes no valid date.
    if (rows.length === 0) throw new Refused('Aucune vente à facturer.')
    const soldAt = rows.map(({ sale }) => sale.createdAt.getTime())
    // The period runs from the earliest to the latest sale on the bill, not over a calendar month.
    // The bill is inserted first because the coverages need its id.
    const billId = this.db.insert(InsurerBillsTable, {
      number: this.nextBillNumber(),
      insurerId: insurer.id,
      periodFrom: new Date(Math.min(...soldAt)),
      periodTo: new Date(Math.max(...soldAt)),
      userId: currentUserId(),
    })
    // The update names the chosen ids instead of repeating isPending, which would also sweep in
    // the excluded sales and the later ones.
    const isBilled = sql`${coverage.id} ${amongIds(rows.map(({ coverage }) => coverage.id))}`
    this.db.update(coverage, { status: 'billed', billId }, isBilled)
    return billId
  }

  /** BRD2503-0012 is the twelfth of March 2025. */
  private nextBillNumber(): string {
    const now = new Date()
    const [year, month] = [now.getFullYear() % 100, now.getMonth() + 1].map(part => String(part).padStart(2, '0'))
    // The prefix holds year and month, so counting starts again at 0001 each month. Zero padding
    // lets max(), which compares text, agree with the order of the four-digit numbers.
    const prefix = `BRD${year}${month}-`
    const { number } = InsurerBillsTable
    const last = this.db
      .select({ number: max(number) })
      .from(InsurerBillsTable)
      .where(sql`${number} like ${`${prefix}%`}`)
      .get()?.number
    // After BRD2503-0011 the slice is 0011, read as 11, and the next is 12. In a month without
    // bills parseInt gives NaN, `|| 0` turns it into zero, and the first number is 1.
    const next = (Number.parseInt(last?.slice(prefix.length) ?? '', 10) || 0) + 1
    return prefix + String(next).padStart(4, '0')
  }

  /** As it was shown, and perhaps printed: another window may have taken a sale out of it. */
  markSent(id: number, shown: Pick<InsurerBillSummary, 'count' | 'billedAmount'>): void {
    const { bill, insurer, count, billedAmount } = this.bill(id)
    // Marking a bill twice does nothing, so the first sending date and the due date counted from
    // it stay.
    if (bill.status !== 'draft') return
    // Both figures are compared because returned goods can lower the amount while the number of
    // sales stays the same.
    if (count !== shown.count || Math.abs(billedAmount - shown.billedAmount) > amountTolerance) {
      const now = `${formatCount(count)} vente${plural(count)} · ${formatMoney(billedAmount)}`
      throw new Refused(`Le bordereau a changé entre-temps : ${now}. Imprimez-le à nouveau.`)
    }
    const sentAt = new Date()
    // The insurer's term is applied once, at sending. A term changed later does not move the due
    // date of this bill.
    const dueDate = afterDays(sentAt, insurer.paymentTermDays)
    this.db.update(InsurerBillsTable, { status: 'sent', sentAt, dueDate }, eq(InsurerBillsTable.id, id))
  }

  removeFromBill(coverageId: number): void {
    const bill = this.billOf(coverageId)
    // A coverage that is on no bill gives undefined here and is refused with the same message.
    if (bill?.bill.status !== 'draft') throw new Refused('Bordereau déjà envoyé.')
    // Back to pending, the sale can be picked up by the next createBill.
    this.coverages.takeOffBills(eq(coverage.id, coverageId), 'pending')
  }

  /** Most wrong ones are found by the insurer: the bill is then printed anew. */
  correctNumbers(coverageId: number, numbers: CoverageNumbers): void {
    const { coverage: before } = this.coverageRow(coverageId)
    // Fields left out of `numbers` keep their stored value, because the new ones are laid over the
    // old row.
    const { voucherNumber, memberNumber, holderName } = { ...before, ...numbers }
    const texts = {
      voucherNumber: trimmedOrNull(voucherNumber),
      memberNumber: trimmedOrNull(memberNumber),
      holderName: trimmedOrNull(holderName),
    }
    this.db.update(coverage, texts, eq(coverage.id, coverageId))
    // The sale is told only when the voucher differs after trimming. `before` was read ahead of
    // the update and still carries the old number.
    if (texts.voucherNumber !== before.voucherNumber) this.sales.correctVoucher(before, texts.voucherNumber)
  }

  private billOf(coverageId: number): InsurerBillDetails | undefined {
    const row = this.db.select().from(coverage).where(eq(coverage.id, coverageId)).get()
    // Undefined stands for an unknown coverage as well as for one without a bill. Callers test the
    // status through `?.`, so both cases end in their refusal.
    return row?.billId ? this.bill(row.billId) : undefined
  }

  recordBillPayment(billId: number, { method, reference, paidOn, amount }: BillPayment): void {
    const bill = this.bill(billId)
    const left = outstanding(bill)
    if (bill.bill.status === 'draft') throw new Refused("Marquez d'abord le bordereau comme envoyé.")
    // Written as a negated range so that NaN is refused along with zero and negative amounts. A
    // part payment passes, and the tolerance lets a rounded amount close the bill.
    if (!(amount > 0 && amount <= left + amountTolerance))
      throw new Refused(`Montant invalide : il reste ${formatMoney(left)} à recevoir.`)
    const payment = { method, reference: trimmedOrNull(reference), paidOn, amount }
    this.db.insert(InsurerPaymentsTable, { ...payment, billId, insurerId: bill.insurer.id, userId: currentUserId() })
  }

  /** Entered on the wrong bill, or with a wrong amount. */
  revokeBillPayment(billId: number, paymentId: number): void {
    const { payments, bill, insurer } = this.bill(billId)
    const payment = payments.find(({ id }) => id === paymentId)
    // Catches both an id that is not on this bill and a payment already set to zero.
    if (!payment?.amount) throw new Refused('Ce règlement est déjà annulé.')
    const { amount, userId } = payment
    // The row is kept with an amount of zero, which lowers the paid total at the next read. The
    // original amount survives in the activity log below.
    const changes = { amount: 0, reference: revokedNote(payment) }
    this.db.update(InsurerPaymentsTable, changes, eq(InsurerPaymentsTable.id, paymentId))
    // Two people are noted: whoever recorded the payment, as receivedBy, and the current user, who
    // revokes it.
    logActivity(this.db, {
      action: 'payment_revoked',
      userId: currentUserId(),
      model: 'insurer_bills',
      modelId: billId,
      oldValues: { reference: bill.number, receivedBy: userNames(this.db).get(userId) },
      newValues: { payer: insurer.name, amount },
    })
  }

  recordRefusal(coverageId: number, { amount, reason, isClaimed }: Refusal): void {
    const bill = this.billOf(coverageId)
    if (bill?.bill.status !== 'sent') throw new Refused("Le bordereau n'est pas encore envoyé.")
    // billOf found the bill through this very coverage, so the coverage is among the bill's own
    // and the `!` holds.
    const { coverage: refused } = bill.coverages.find(({ coverage }) => coverage.id === coverageId)!
    if (!(amount > 0 && amount <= netCovered(refused) + amountTolerance)) throw new Refused('Montant refusé invalide.')
    // The sale's own limit is not enough, since payments are made on the whole bill. With 6,000
    // still covered for the sale but 2,000 outstanding on the bill, a refusal of 3,000 is turned
    // down.
    if (amount > outstanding(bill) + amountTolerance)
      throw new Refused(`Il ne reste que ${formatMoney(outstanding(bill))} attendus sur ce bordereau.`)
    // Amounts add up over several refusals, while the reason is replaced by the latest one.
    const changes = { rejectedAmount: refused.rejectedAmount + amount, rejectReason: trimmedOrNull(reason) }
    this.db.update(coverage, changes, eq(coverage.id, coverageId))
    // A sale without a customer has nobody to charge, so even a claimed refusal then adds no debt.
    if (isClaimed && refused.customerId !== null) this.sales.chargeRefusedShare(refused, amount)
  }

  /** What it would move, to be asked first: the patient may have paid a part meanwhile. */
  foreseeRefusalTakenBack(coverageId: number): TakenBackRefusal {
    // Reads only and changes nothing. takeBackRefusal runs it again, so the same checks hold at
    // the moment of writing.
    const { coverage: refused } = this.coverageRow(coverageId)
    const amount = refused.rejectedAmount
    if (amount === 0) throw new Refused('Ce refus est déjà annulé.')
    if (this.hasComeBack(coverageId))
      throw new Refused('Des articles de cette vente ont été rendus depuis : son refus ne peut plus être annulé.')
    const charged = this.sales.chargedShare(refused)
    // With 3,000 charged and 1,000 still due on the sale, 2,000 counts as paid. The due amount can
    // exceed the charged share, for instance 5,000 against 3,000, and the floor then gives zero.
    return { amount, charged, paid: Math.max(0, charged - this.sales.saleById(refused.saleId)!.dueAmount) }
  }

  private coverageRow(id: number): CoverageRow {
    // The id must exist: for an unknown one this is undefined, and the callers fail when they take
    // it apart.
    return this.coverages.coverages(eq(coverage.id, id))[0]!
  }

  /** Once their bill was sent, covered goods come back only when the patient owes them instead of the insurer. */
  private hasComeBack(coverageId: number): boolean {
    // Follows the covered sale items to their returned items and looks for one return made at or
    // after the sending. While a bill has no sending date the comparison is null and no row
    // matches.
    const row = this.db.get(sql`
      select 1 from ${coverage} join ${InsurerBillsTable} on ${eq(InsurerBillsTable.id, coverage.billId)}
      join ${SaleCoverageItemsTable} covered on covered.coverage_id = ${coverage.id}
      join ${ReturnItemsTable} item on item.sale_item_id = covered.sale_item_id
      join ${ReturnsTable} on ${ReturnsTable.id} = item.return_id
      where ${eq(coverage.id, coverageId)} and ${gte(ReturnsTable.createdAt, InsurerBillsTable.sentAt)}`)
    return row !== undefined
  }

  /** All that the insurer has refused of a sale is expected from it again. */
  takeBackRefusal(coverageId: number, shown: TakenBackRefusal): void {
    const refusal = this.foreseeRefusalTakenBack(coverageId)
    // Each figure is compared with what the user agreed to, within the tolerance, so a payment
    // made in between stops the change.
    const isMoved = (part: keyof TakenBackRefusal) => Math.abs(refusal[part] - shown[part]) > amountTolerance
    if (isMoved('amount') || isMoved('charged') || isMoved('paid'))
      throw new Refused('Les montants ont changé entre-temps : vérifiez-les.')
    // Read before the update, which clears the amount and the reason: the patient's share and the
    // log entry still need the old values.
    const { sale, coverage: refused } = this.coverageRow(coverageId)
    this.db.update(coverage, { rejectedAmount: 0, rejectReason: null }, eq(coverage.id, coverageId))
    if (refusal.charged > 0) this.sales.takeBackRefusedShare(refused, refusal)
    logActivity(this.db, {
      action: 'refusal_taken_back',
      userId: currentUserId(),
      model: 'sales',
      modelId: sale.id,
      oldValues: { reference: sale.reference, reason: refused.rejectReason },
      newValues: { patient: refused.patientName, ...refusal },
    })
  }

  drawBill(id: number): Promise<PdfDocument> {
    const bill = this.bill(id)
    // The payment details are lifted out of shopInfo because the document expects them beside the
    // name and address.
    const { name, address, phone, shopInfo } = this.shop.loadDocumentHeader()
    const shop = { name, address, phone, paymentDetails: shopInfo.paymentDetails }
    return this.documents.draw('insurerBill', { bill, shop }, `Bordereau ${bill.bill.number}`)
  }
}
