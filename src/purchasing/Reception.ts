import { isMistyped, unusualFactor } from '../catalog/isMistyped'
import { amountTolerance, sum } from '../common/amounts'
import { formatMoney, formatQuantity, formatUnitPrice } from '../common/format'
import { roundHalfAway } from '../common/roundHalfAway'
import type { Purchase, SupplierPayment } from '../data/db/tables'

export interface ReceptionLineInput {
  productId: number
  /** To the thousandth, in units of the stock. */
  quantity: number
  /** None while no price has been entered. */
  unitCost: number | null
  batchNumber: string
  expiryDate?: Date
  /** The lot that it became, in a delivery that is being corrected. */
  lotId?: number
}

export type ReceptionPaymentMode = 'all' | 'partial' | 'credit'

/** Goods received, as the user has entered them. */
export interface Reception {
  /** None for a purchase that is paid at once, wherever it was made. */
  supplierId: number | null
  invoiceNumber: string
  notes: string
  lines: ReceptionLineInput[]
  payment: ReceptionPaymentMode
  /** Counts for a partial payment alone. */
  partPaid: number
  /** When that was more than the goods have turned out to cost: the rest is a credit. */
  handedOver?: number
  paymentMethodId: number | null
  paymentReference: string
  /** The till session that the money is taken from. */
  cashRegisterId: number | null
  /** Each product's purchase price becomes the average of what was there and what has come. */
  updateCostPrice: boolean
}

/** A delivery as it was when its correction was begun. */
export interface KnownReception {
  id: number
  /** How often it had been corrected. */
  corrections: number
}

/** An order as it was when its goods began to be entered. */
export interface KnownOrder {
  id: number
  /** How many deliveries of it had been recorded. */
  receptions: number
}

export const lineTotal = ({ quantity, unitCost }: Pick<ReceptionLineInput, 'quantity' | 'unitCost'>) =>
  roundHalfAway(quantity * (unitCost ?? 0))

export const receptionTotal = (lines: Pick<ReceptionLineInput, 'quantity' | 'unitCost'>[]) => sum(lines.map(lineTotal))

/** Without a supplier nobody is owed anything. */
export const effectivePaymentMode = ({ supplierId, payment }: Pick<Reception, 'supplierId' | 'payment'>) =>
  supplierId === null ? 'all' : payment

export function amountPaidNow(reception: Reception): number {
  const total = receptionTotal(reception.lines)
  const mode = effectivePaymentMode(reception)
  if (mode === 'credit') return 0
  return mode === 'all' ? total : Math.min(Math.max(0, reception.partPaid), total)
}

export const handedOverNow = (reception: Reception) =>
  Math.max(amountPaidNow(reception), (reception.supplierId !== null && reception.handedOver) || 0)

/** What a reception asks of a product. */
export interface ReceivedProduct {
  name: string
  /** Its unit can be parted. */
  allowDecimals: boolean
  tracksBatches: boolean
  isDeleted: boolean
}

/** What is missing in a line; nothing when it can be recorded. */
export function lineProblem(line: ReceptionLineInput, product: ReceivedProduct): string | undefined {
  const { name, allowDecimals, tracksBatches, isDeleted } = product
  if (isDeleted) return `${name} a été supprimé du catalogue : retirez sa ligne, et ajoutez l'article qui le remplace`
  if (!(line.quantity > 0)) return `Quantité manquante pour ${name} : retirez la ligne si l'article n'est pas venu`
  if (!allowDecimals && !Number.isInteger(line.quantity)) return `Quantité entière uniquement pour ${name}`
  if (tracksBatches && !line.expiryDate) return `Date de péremption manquante pour ${name}`
  if (line.unitCost === null || line.unitCost < 0) return `Prix d'achat manquant pour ${name}`
}

const fewPieces = 20

/** What looks mistyped in a line, beside what the product cost until now and the most that ever came of it, or was ordered, at once. */
export function unusualFigure(
  { quantity, unitCost }: ReceptionLineInput,
  usual: { cost: number; most: number },
): string | undefined {
  const price = unitCost ?? 0
  if (isMistyped(price, usual.cost))
    return `${formatUnitPrice(price)} l'unité, au lieu de ${formatUnitPrice(usual.cost)}`
  if (usual.most > 0 && quantity >= fewPieces && quantity >= unusualFactor * usual.most)
    return `${formatQuantity(quantity)} reçus, jamais plus de ${formatQuantity(usual.most)} à la fois jusqu'ici`
}

/** What keeps the reception from being recorded; none when nothing does. */
export function firstProblem(
  reception: Reception,
  productOf: (productId: number) => ReceivedProduct,
): string | undefined {
  if (reception.lines.length === 0) return 'Ajoutez au moins un article reçu'
  for (const line of reception.lines) {
    const problem = lineProblem(line, productOf(line.productId))
    if (problem) return problem
  }
  const paid = amountPaidNow(reception)
  const total = receptionTotal(reception.lines)
  const isPartial = effectivePaymentMode(reception) === 'partial'
  if (isPartial && paid <= 0) return 'Saisissez le montant payé (ou choisissez « À crédit »)'
  if (isPartial && reception.partPaid > total + amountTolerance)
    return `Acompte : maximum ${formatMoney(total)} (total de la réception)`
  if (paid > 0 && reception.paymentMethodId === null) return 'Choisissez le moyen de paiement'
}

export function paymentStatusOf(total: number, paid: number): Purchase['paymentStatus'] {
  if (paid >= total - amountTolerance) return 'paid'
  return paid > 0 ? 'partial' : 'unpaid'
}

/** What a unit has cost on average, to the hundredth, once these goods have joined the stock. */
export function averageCost(cost: number, stock: number, quantity: number, newCost: number): number {
  if (quantity === 0) return cost
  if (stock <= 0 || cost <= 0) return newCost
  return Number(((stock * cost + quantity * newCost) / (stock + quantity)).toFixed(2))
}

/** What a unit has cost on average before each of these goods joined the stock, one after the other, and after the last. */
export function averageCosts(
  cost: number,
  stock: number,
  lines: Pick<ReceivedLine, 'quantity' | 'unitCost'>[],
): number[] {
  const costs = [cost]
  let stockNow = stock
  for (const { quantity, unitCost } of lines) {
    costs.push(averageCost(costs.at(-1)!, stockNow, quantity, unitCost))
    stockNow += quantity
  }
  return costs
}

/** A line of a delivery, with what it found in the shop. */
export interface ReceivedLine {
  purchaseId: number
  quantity: number
  unitCost: number
  previousCost: number
  /** When the next one came, or now. */
  costAfter: number
  stockBefore: number
  /** The shelf had been counted since the first of these deliveries: what that one brought was known by then. */
  isCounted: boolean
}

/** What the first of some deliveries has really brought. */
export interface RightDelivery {
  /** In all, more than was entered. */
  more: number
  /** The average, once these goods had joined the stock. */
  cost: number
  /** That became the purchase price. */
  updatesCost: boolean
}

/** The purchase price stayed as it was, whatever these goods cost. */
export const isLeftOut = ({ previousCost, costAfter, stockBefore, quantity, unitCost }: ReceivedLine) =>
  costAfter === previousCost && costAfter !== averageCost(previousCost, stockBefore, quantity, unitCost)

/** What a line leaves behind: what was sold at the wrong cost has really cost the other. */
export interface CorrectedLine {
  previousCost: number
  wrong: number
  right: number
}

/**
 * What a product would have cost before each of these lines, and now, if the first delivery had been entered rightly. A
 * price that somebody has set meanwhile stays.
 */
export function correctCosts(received: ReceivedLine[], first: RightDelivery) {
  let cost = received[0]!.previousCost
  const lines: CorrectedLine[] = received.map(line => {
    const { previousCost, costAfter, stockBefore, quantity, unitCost, isCounted } = line
    const average = averageCost(previousCost, stockBefore, quantity, unitCost)
    const isWrong = line.purchaseId === received[0]!.purchaseId
    const wasUpdated = !isLeftOut(line)
    const isUpdated = isWrong ? first.updatesCost : wasUpdated
    // It may have been set back by hand: what was sold until then carries the average.
    const stays = isWrong && !wasUpdated && !isUpdated
    const stock = stockBefore + (isCounted ? 0 : first.more)
    const rightAverage = isWrong ? first.cost : averageCost(cost, stock, quantity, unitCost)
    const corrected = {
      previousCost: cost,
      wrong: wasUpdated || stays ? average : costAfter,
      right: isUpdated || stays ? rightAverage : cost,
    }
    const isSetSince = wasUpdated && costAfter !== average
    if (isSetSince) cost = costAfter
    else if (isUpdated) cost = rightAverage
    return corrected
  })
  return { lines, cost }
}

/** What was paid while the delivery was entered: as right or wrong as the delivery itself. */
export const paidAtOnce = ({ createdAt }: Purchase, payments: SupplierPayment[]) =>
  payments.find(payment => payment.createdAt.getTime() === createdAt.getTime())

/** Why this much can't be paid to a supplier; none when it can. */
export function paymentFault(amount: number, balance: number): string | undefined {
  if (!(amount > 0)) return 'Saisissez un montant'
  if (amount > balance + amountTolerance) return `Maximum ${formatMoney(balance)} (dette actuelle)`
}
