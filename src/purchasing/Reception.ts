import { formatMoney } from '../common/format'
import { roundHalfAway } from '../common/roundHalfAway'
import type { Purchase } from '../data/db/tables'

export interface ReceptionLineInput {
  productId: number
  /** To the thousandth, in units of the stock. */
  quantity: number
  unitCost: number
  batchNumber: string
  expiryDate?: Date
}

/** Goods received, as the user has entered them. */
export interface Reception {
  /** None for a purchase that is paid at once, wherever it was made. */
  supplierId: number | null
  invoiceNumber: string
  notes: string
  lines: ReceptionLineInput[]
  amountPaid: number
  paymentMethodId: number | null
  paymentReference: string
  /** The till session that the money is taken from. */
  cashRegisterId: number | null
  /** Each product's purchase price becomes the average of what was there and what has come. */
  updateCostPrice: boolean
}

export const lineTotal = ({ quantity, unitCost }: Pick<ReceptionLineInput, 'quantity' | 'unitCost'>) =>
  roundHalfAway(quantity * unitCost)

export const receptionTotal = (lines: Pick<ReceptionLineInput, 'quantity' | 'unitCost'>[]) =>
  lines.reduce((total, line) => total + lineTotal(line), 0)

/** What is paid to within half a franc is paid. */
export const amountTolerance = 0.5

export function paymentStatusOf(total: number, paid: number): Purchase['paymentStatus'] {
  if (paid >= total - amountTolerance) return 'paid'
  return paid > 0 ? 'partial' : 'unpaid'
}

/** What a unit has cost on average, to the hundredth, once these goods have joined the stock. */
export function averageCost(cost: number, stock: number, quantity: number, newCost: number): number {
  if (stock <= 0 || cost <= 0) return newCost
  return Number(((stock * cost + quantity * newCost) / (stock + quantity)).toFixed(2))
}

/** Why this much can't be paid to a supplier; none when it can. */
export function paymentFault(amount: number, balance: number): string | undefined {
  if (!(amount > 0)) return 'Saisissez un montant'
  if (amount > balance + amountTolerance) return `Maximum ${formatMoney(balance)} (dette actuelle)`
}
