import { amountTolerance } from '../common/amounts'

export interface HandBackFigures {
  /** The part of the advance that pays the repair. */
  applied: number
  /** Left on the customer's account. */
  credit: number
  /** The part of the advance that goes back to the customer. */
  refund: number
  change: number
}

/** What becomes of the advance, and of what is paid at the counter. */
export function handBackFigures(total: number, deposit: number, received: number): HandBackFigures {
  const applied = Math.min(deposit, total)
  const left = total - applied - received
  const change = -left > amountTolerance ? -left : 0
  return { applied, credit: left > amountTolerance ? left : 0, refund: deposit - applied, change }
}

/** What whoever hands the device back has seen: the repair may have changed since. */
export interface ShownRepair {
  isReady: boolean
  /** Below zero, what of the advance goes back. */
  balance: number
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
