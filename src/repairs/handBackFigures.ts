import { amountTolerance } from '../common/amounts'
import { spentOfCreditNote } from '../customers/CreditSituation'

export interface HandBackFigures {
  /** What the customer's credit note pays, as at the counter. */
  byCreditNote: number
  /** Left on the customer's account. */
  credit: number
  /** The part of the advance that goes back to the customer. */
  refund: number
  change: number
}

/** What becomes of the advance, of the credit note, and of what is paid at the counter. */
export function handBackFigures(
  { balance, creditNote }: ShownRepair,
  received: number,
  isCash: boolean,
): HandBackFigures {
  const due = Math.max(0, balance)
  const byCreditNote = spentOfCreditNote(creditNote, due, isCash ? 0 : received)
  const left = due - byCreditNote - received
  const change = -left > amountTolerance ? -left : 0
  return { byCreditNote, credit: left > amountTolerance ? left : 0, refund: Math.max(0, -balance), change }
}

/** What whoever hands the device back has seen: the repair may have changed since. */
export interface ShownRepair {
  isReady: boolean
  /** Below zero, what of the advance goes back. */
  balance: number
  /** What the shop owes the customer. */
  creditNote: number
}

/** How a device is handed back. */
export interface HandBackChoice {
  shown: ShownRepair
  amountReceived: number
  paymentMethodId: number | null
  /** 0 gives no warranty. */
  warrantyDays: number
  comment: string
}

export interface HandBackResult {
  /** None when there was nothing to bill. */
  saleId: number | null
  advanceRefunded: number
  change: number
}
