import type { AppPermission } from '../common/AppPermission'

/** What the till has to ask before a sale. Each kind has its dialog in `answers.tsx`. */
export type Question =
  /** The amount due has changed since it was shown. */
  | { kind: 'figures'; moved: 'total' | 'insurerShare' }
  /** A right that the seller lacks, and a manager may grant for this sale. */
  | { kind: 'right'; right: AppPermission; action: string; amount?: number }
  /** What stands against leaving a part of the sale on the customer's account. */
  | { kind: 'credit'; reasons: string[] }
