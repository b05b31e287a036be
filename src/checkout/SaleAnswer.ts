import type { Sale } from '../data/db/tables'

/** What the confirmation of a sale shows. */
export interface SaleAnswer {
  sale: Sale
}
