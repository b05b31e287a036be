import { amountTolerance } from '../common/amounts'
import type { Insurer, InsurerBill, InsurerPayment, Sale, SaleCoverage } from '../data/db/tables'
import type { OvTone } from '../ui/tokens'

/** What an insurer owes for one sale. */
export interface CoverageRow {
  coverage: SaleCoverage
  /** What its rate applies to, without the goods that came back. */
  base: number
  insurer: Insurer
  sale: Pick<Sale, 'id' | 'reference' | 'createdAt' | 'customerId'>
  customerName: string | null
}

/** Who owes what the insurer refuses, when it isn't the patient: they took the sale on their account. */
export const otherDebtor = ({ coverage, sale, customerName }: CoverageRow) =>
  coverage.customerId === sale.customerId ? null : customerName

/** As the insurer's letter names it. */
export const coverageTitle = ({ coverage: { patientName, voucherNumber }, sale }: CoverageRow) =>
  [patientName, voucherNumber && `bon ${voucherNumber}`, sale.reference].filter(Boolean).join(' · ')

/** The insurer's part, without the goods that came back. */
export const billedFor = ({ amount, returnedAmount }: SaleCoverage) => amount - returnedAmount

/** What the insurer can still pay of it. */
export const netCovered = (coverage: SaleCoverage) => billedFor(coverage) - coverage.rejectedAmount

/** What a refusal that is taken back moves. */
export interface TakenBackRefusal {
  /** The insurer is to pay it again. */
  amount: number
  /** The patient doesn't owe it any more. */
  charged: number
  /** Of that, what the patient has paid already: it becomes a credit note. */
  paid: number
}

/** The sales of one insurer that are on no bill yet. */
export interface PendingCoverageGroup {
  insurer: Insurer
  count: number
  total: number
  /** When the first of them was sold. */
  since: Date
  /** Those after it came later than the group was shown. */
  lastCoverageId: number
}

export interface InsurerBillSummary {
  bill: InsurerBill
  insurer: Insurer
  count: number
  billedAmount: number
  rejectedAmount: number
  paidAmount: number
}

/** A bill with its sales and what was paid of it. */
export interface InsurerBillDetails extends InsurerBillSummary {
  coverages: CoverageRow[]
  payments: InsurerPayment[]
}

export const outstanding = ({ billedAmount, rejectedAmount, paidAmount }: InsurerBillSummary) =>
  billedAmount - rejectedAmount - paidAmount

export const isSettled = (bill: InsurerBillSummary) =>
  bill.bill.status !== 'draft' && outstanding(bill) <= amountTolerance

export const isOverdue = (summary: InsurerBillSummary, now = new Date()) =>
  summary.bill.status !== 'draft' && !isSettled(summary) && summary.bill.dueDate !== null && summary.bill.dueDate < now

export function billState(summary: InsurerBillSummary): { label: string; tone: OvTone } {
  if (summary.bill.status === 'draft') return { label: 'À envoyer', tone: 'neutral' }
  if (isSettled(summary)) return { label: 'Réglé', tone: 'ok' }
  if (isOverdue(summary)) return { label: 'En retard', tone: 'err' }
  return { label: summary.paidAmount > 0 ? 'Réglé en partie' : 'Envoyé', tone: 'info' }
}

export interface InsuranceSummary {
  toBill: number
  pendingCount: number
  /** Of all bills, those still to be sent among them. */
  expected: number
  overdue: number
  receivedThisMonth: number
}
