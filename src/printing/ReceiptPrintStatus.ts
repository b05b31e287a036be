/** `disabled`: tickets aren't printed after each sale. `noPrinter`: the shop has none. */
export type PrintOutcome = 'disabled' | 'noPrinter' | 'printing' | 'printed' | 'failed'

export interface ReceiptPrintStatus {
  outcome: PrintOutcome
  /** Why it failed. */
  message?: string
}
