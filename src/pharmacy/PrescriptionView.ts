import { roundTo3Decimals } from '../common/quantities'
import type { Prescription, PrescriptionItem, Sale, SaleItemBatch } from '../data/db/tables'

export type SoldLot = Pick<SaleItemBatch, 'batchNumber' | 'expiryDate'>

export interface DispensedItem extends PrescriptionItem {
  lots: SoldLot[]
  returnedQuantity: number
}

/** A prescription as it was served, with what showing and printing it takes. */
export interface PrescriptionView {
  prescription: Prescription
  items: DispensedItem[]
  sale: Pick<Sale, 'id' | 'reference' | 'status'> | null
  servedByName: string | null
  /** Who answered for it, when that wasn't the seller. */
  validatorName: string | null
  /** Renewals whose sale still stands, and of which something was kept. */
  renewalsServed: number
}

export const isCancelled = ({ sale }: PrescriptionView) => sale?.status === 'cancelled'

/** All that was served has been brought back. */
export const isReturned = ({ items }: PrescriptionView) =>
  items.length > 0 && items.every(({ quantity, returnedQuantity }) => returnedQuantity >= quantity)

/** What the patient was left with: the rest was a mistake. */
export const keptItems = ({ items }: PrescriptionView) =>
  items
    .map(item => ({ ...item, quantity: roundTo3Decimals(item.quantity - item.returnedQuantity) }))
    .filter(({ quantity }) => quantity > 0)

export const hasNarcotic = ({ items }: PrescriptionView) =>
  items.some(({ prescriptionList }) => prescriptionList === 'narcotic')

/** More may have been served than were allowed: the result is then below zero. */
export function renewalsLeft(view: PrescriptionView): number {
  return isCancelled(view) || isReturned(view) ? 0 : view.prescription.renewals - view.renewalsServed
}

export const renewalNote = (rank: number, allowed: number) => `Renouvellement ${rank}/${allowed}`

/** A narcotic takes a new prescription each time. */
export const isRenewable = (view: PrescriptionView) => renewalsLeft(view) >= 1 && !hasNarcotic(view)
