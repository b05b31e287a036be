import type { PrescriptionList } from '../catalog/PrescriptionList'
import type { AppPermission } from '../common/AppPermission'
import type { AllergyMatch } from '../pharmacy/AllergyMatch'
import type { ExpiredStockIssue } from '../stock/host/LotService'

/** What the till has to ask before a sale. Each kind has its dialog in `answers.tsx`. */
export type Question =
  /** The amount due has changed since it was shown. */
  | { kind: 'figures'; moved: 'total' | 'insurerShare' | 'creditNote' }
  /** A right that the seller lacks, and a manager may grant for this sale, or under a key for a part of it. */
  | { kind: 'right'; right: AppPermission; action: string; amount?: number; key?: string }
  /** What stands against leaving a part of the sale on the customer's account. */
  | { kind: 'credit'; reasons: string[] }
  /** Imported products whose list nobody has told yet. */
  | { kind: 'reviews'; productIds: number[] }
  /** Nothing can be answered to these three: the cart has to change. */
  | { kind: 'expiredLots'; issues: ExpiredStockIssue[] }
  | { kind: 'packStock'; texts: string[] }
  | { kind: 'narcoticsStock'; texts: string[] }
  | { kind: 'allergies'; matches: AllergyMatch[] }
  /** Medicines that take a prescription, by product. */
  | { kind: 'prescription'; schedules: [productId: number, PrescriptionList][]; isRenewalSpent: boolean }
  /** More of this than the first time: up to so many renewals. */
  | { kind: 'renewals'; productName: string; most: number }
  /** The same right, for these medicines in these quantities. */
  | { kind: 'dispensing'; right: AppPermission; action: string; authorization: string }
  /** The customer has yet to pay this through the change-voucher service. */
  | { kind: 'voucherPayment'; amount: number }
