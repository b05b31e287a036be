import type { Prescription, Sale } from '../data/db/tables'
import type { IssuedVoucher } from '../vouchers/IssuedVoucher'

/** What the confirmation of a sale shows. */
export interface SaleAnswer {
  sale: Sale
  /** Under which its medicines were served. */
  prescription?: Prescription
  voucher?: IssuedVoucher
  /** Why no voucher could be given: all the change is due in cash. */
  voucherError?: string
}
