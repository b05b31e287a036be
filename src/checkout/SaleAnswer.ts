import type { Prescription, Sale } from '../data/db/tables'
import type { IssuedVoucher } from '../vouchers/IssuedVoucher'

/** What the confirmation of a sale shows. */
export interface SaleAnswer {
  sale: Sale
  /** What insurers pay of it. */
  insurerShare?: number
  /** Under which its medicines were served. */
  prescription?: Prescription
  /** What the customer's credit note has paid of it, and what is left of the note. */
  creditNote?: { paid: number; left: number }
  voucher?: IssuedVoucher
  /** Why no voucher could be given: all the change is due in cash. */
  voucherError?: string
}
