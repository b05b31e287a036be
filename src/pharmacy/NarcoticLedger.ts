import { formatDate } from '../common/format'
import { quantityTolerance } from '../common/quantities'
import type { Medicine, Product, StockMovement } from '../data/db/tables'

/** A medicine whose every movement stands in the register. */
export interface NarcoticProduct {
  product: Pick<Product, 'id' | 'name'>
  medicine: Pick<Medicine, 'dci' | 'dosage' | 'form'> | null
  stock: number
  unitSymbol: string | null
  /** When it was taken off the list. Its register ends there, with this movement and the stock that it left. */
  endedAt: Date | null
  lastMovement: number | null
}

/** A movement of the stock, with what stands behind it. */
export interface NarcoticLedgerLine {
  movement: Pick<StockMovement, 'id' | 'type' | 'quantity' | 'quantityAfter' | 'notes' | 'createdAt'>
  label: string
  patientName: string | null
  prescriber: string | null
  prescriptionNumber: string | null
  /** Of the ticket or the delivery. */
  reference: string | null
  /** Their numbers. */
  lots: string | null
  userName: string | null
  /** By how much it doesn't follow on the movement before. */
  gap: number
}

/** The register of one medicine, for a year or since ever. */
export interface NarcoticLedger {
  product: NarcoticProduct
  /** Oldest first. */
  lines: NarcoticLedgerLine[]
  openingBalance: number
  /** By how much the stock differs from its last movement, whatever year is shown. */
  stockGap: number
}

export const totalIn = ({ lines }: NarcoticLedger) =>
  lines.reduce((sum, { movement }) => sum + Math.max(0, movement.quantity), 0)

export const totalOut = ({ lines }: NarcoticLedger) =>
  lines.reduce((sum, { movement }) => sum + Math.max(0, -movement.quantity), 0)

export const closingBalance = ({ lines, openingBalance }: NarcoticLedger) =>
  lines.at(-1)?.movement.quantityAfter ?? openingBalance

/** More than what rounding leaves: somebody has to account for it. */
export const isGap = (difference: number) => Math.abs(difference) >= quantityTolerance

/** Every movement follows on the one before, and the last one ends at the stock. */
export const isBalanced = ({ lines, stockGap }: NarcoticLedger) =>
  !isGap(stockGap) && !lines.some(({ gap }) => isGap(gap))

export const offTheList = (endedAt: Date) => `Retiré de la liste des stupéfiants le ${formatDate(endedAt)}`
