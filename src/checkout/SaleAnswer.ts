import type { Prescription, Sale } from '../data/db/tables'

/** What the confirmation of a sale shows. */
export interface SaleAnswer {
  sale: Sale
  /** Under which its medicines were served. */
  prescription?: Prescription
}
