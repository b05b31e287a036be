import type { Cart } from '../cart/Cart'
import type { CoverageResult } from '../customers/CoverageResult'
import type { PaymentMethod, Sale } from '../data/db/tables'
import type { Question } from './Question'
import type { SaleAnswer } from './SaleAnswer'
import type { Tender } from './Tender'

/** A sale about to be recorded, with what the host has worked out itself. */
export interface SaleInHand {
  /** With the promotions of this moment. */
  cart: Cart
  /** None before the payment opens. */
  tender?: Tender
  userId: number
  /** Inactive ones too. */
  methods: PaymentMethod[]
  /** By product, all its lines together. */
  quantities: Map<number, number>
  total: number
  coverage?: CoverageResult
  /** What the customer has to pay, the insurers' part taken off. */
  toCollect: number
  /** What a credit note of theirs pays of it. */
  paidByCreditNote: number
  /** What the customer would owe. */
  credit: number
}

/** How an area takes part in each sale. */
export interface SaleStep {
  /** What somebody has to answer first; none when that is done. A rule that nobody can answer throws a refusal. */
  question?(sale: SaleInHand): Question | undefined
  /** Writes what belongs to the recorded sale, in its transaction. */
  record?(sale: SaleInHand, recorded: Sale): Partial<SaleAnswer> | undefined
}
