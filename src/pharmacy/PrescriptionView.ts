import { startOfDay } from '../common/days'
import { roundTo3Decimals } from '../common/quantities'
import type { Prescription, PrescriptionItem, Sale, SaleItemBatch } from '../data/db/tables'

export type SoldLot = Pick<SaleItemBatch, 'batchNumber' | 'expiryDate'>

/** What was brought back of an item. */
export interface BroughtBack {
  returnedQuantity: number
  /** Of that, what could be sold again: it was no bad box, but a mistake. */
  mistakenQuantity: number
}

export interface DispensedItem extends PrescriptionItem, BroughtBack {
  dci: string | null
  dosage: string | null
  form: string | null
  lots: SoldLot[]
  /** What it comes out of; itself when that is none. */
  boxId: number
  unitsInBox: number
  /** How often it was to be served, of what was served. */
  timesAtOnce: number
  /** How often the patient was left with as much of it, or with what was given for it: one box of two is half a time. */
  timesRenewed: number
}

/** A prescription as it was served, with what showing and printing it takes. */
export interface PrescriptionView {
  prescription: Prescription
  items: DispensedItem[]
  sale: Pick<Sale, 'id' | 'reference' | 'status'> | null
  servedByName: string | null
  /** Who answered for it, when that wasn't the seller. */
  validatorName: string | null
  /** Whole or in part: serving what a renewal still lacks isn't another one. */
  renewalsServed: number
  /** The first time, or the last renewal. */
  lastServedAt: Date
}

export const isCancelled = ({ sale }: PrescriptionView) => sale?.status === 'cancelled'

/** All that was served has been brought back. */
export const isReturned = ({ items }: PrescriptionView) =>
  items.length > 0 && items.every(({ quantity, returnedQuantity }) => returnedQuantity >= quantity)

const itemsWithout =
  (broughtBack: keyof BroughtBack) =>
  <T extends BroughtBack & { quantity: number }>(items: T[]) =>
    items
      .map(item => ({ ...item, quantity: roundTo3Decimals(item.quantity - item[broughtBack]) }))
      .filter(({ quantity }) => quantity > 0)

/** What the patient was left with. */
export const keptItems = itemsWithout('returnedQuantity')

interface ServedAtOnce extends BroughtBack {
  quantity: number
  timesAtOnce: number
}

/** What is to be served each time, though a box of it was bad. */
export const prescribedItems = <T extends ServedAtOnce>(items: T[]) =>
  items.flatMap(item => {
    const times = timesIn(item)
    const left = itemsWithout('mistakenQuantity')([item])
    return times > 1 ? left.map(one => ({ ...one, quantity: item.quantity / times })) : left
  })

/** How many renewals the patient was left with the first time. */
export const renewedAtFirst = (item: ServedAtOnce) =>
  Math.max(0, (1 - item.returnedQuantity / item.quantity) * timesIn(item) - 1)

/** One box beside two of another medicine isn't for two months. */
const timesIn = ({ quantity, timesAtOnce }: ServedAtOnce) =>
  timesAtOnce > 1 && Number.isInteger(quantity / timesAtOnce) ? timesAtOnce : 1

export const hasNarcotic = ({ items }: PrescriptionView) =>
  items.some(({ prescriptionList }) => prescriptionList === 'narcotic')

/** Of the medicine that was renewed least. More may have been served than were allowed: it is then below zero. */
export function renewalsLeft(view: PrescriptionView): number {
  const prescribed = prescribedItems(view.items)
  if (isCancelled(view) || (prescribed.length === 0 && view.items.length > 0)) return 0
  const times = prescribed.map(item => item.timesRenewed)
  return Math.ceil(view.prescription.renewals - Math.min(view.renewalsServed, ...times))
}

/** The names of what the last renewal went without. */
export function restOfRenewal(view: PrescriptionView): string[] {
  const rest = prescribedItems(view.items).filter(item => item.timesRenewed < view.renewalsServed)
  return isRenewable(view) ? rest.map(item => item.productName) : []
}

/** What serving these once more is called. */
export function renewalNote(items: DispensedItem[], { renewals }: Prescription): string {
  return `Renouvellement ${Math.floor(Math.max(0, ...items.map(item => item.timesRenewed))) + 1}/${renewals}`
}

const fewDays = 21

/** Treatments last a month: only who comes back before may fetch what they couldn't pay, or get, the last time. */
export const mayLackRest = (view: PrescriptionView) =>
  view.prescription.renewals > 0 && mayServeRest(view) && view.lastServedAt >= startOfDay(new Date(), -fewDays)

export const mayServeRest = (view: PrescriptionView) => !isCancelled(view) && !hasNarcotic(view)

/** A narcotic takes a new prescription each time. */
export const isRenewable = (view: PrescriptionView) => renewalsLeft(view) >= 1 && !hasNarcotic(view)
