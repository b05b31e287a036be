import { readStoredRecord } from './readStoredRecord'

/** The legal and commercial details of the shop's documents, stored as JSON in the setting `company_info`. */
export interface ShopInfo {
  email: string | null
  /** Taxpayer account number. */
  ncc: string | null
  /** Trade register number. */
  rccm: string | null
  taxRegime: string | null
  paymentDetails: string | null
  invoiceFooter: string | null
  quoteValidityDays: number
  /** 0 means no warranty. */
  repairWarrantyDays: number
  /** A device that is not fetched in this time counts as abandoned. */
  repairAbandonDays: number
  repairConditions: string | null
}

/** Throws when the record is unreadable. */
export function readShopInfo(json: string): ShopInfo {
  const field = readStoredRecord(json)
  const days = (key: string, byDefault: number) => Math.trunc(field(key, 'number') ?? byDefault)
  return {
    email: field('email', 'string'),
    ncc: field('ncc', 'string'),
    rccm: field('rccm', 'string'),
    taxRegime: field('taxRegime', 'string'),
    paymentDetails: field('paymentDetails', 'string'),
    invoiceFooter: field('invoiceFooter', 'string'),
    quoteValidityDays: days('quoteValidityDays', 30),
    repairWarrantyDays: days('repairWarrantyDays', 30),
    repairAbandonDays: days('repairAbandonDays', 90),
    repairConditions: field('repairConditions', 'string'),
  }
}
