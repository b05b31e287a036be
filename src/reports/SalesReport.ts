import { amountTolerance } from '../common/amounts'
import { roundHalfAway } from '../common/roundHalfAway'

/** What was sold, without tax and after discounts, and what it had cost to buy. */
interface Trade {
  revenue: number
  cost: number
}

/** What was sold of one product or one category, less what came back. */
export interface ReportLine extends Trade {
  label: string
  quantity: number
  /** Sold without a known purchase price: its profit is too high. */
  revenueWithoutCost: number
}

/** Returns don't touch the days. */
export interface ReportDay extends Trade {
  /** At its midnight. */
  day: Date
  salesCount: number
  salesTotal: number
}

interface CancelledSales {
  count: number
  total: number
  tax: number
}

/** The sales of a period, and what they have earned. Amounts are rounded only when they are shown. */
export interface SalesReport {
  salesCount: number
  totalSales: number
  taxCollected: number
  discountsGranted: number
  itemRevenue: number
  itemCost: number
  returnsCount: number
  returnedRevenue: number
  returnedCost: number
  returnedTax: number
  /** They stood in the report of the period at its end. */
  cancelledLater: CancelledSales
  /** From before the period, cancelled in it. */
  earlierCancelled: CancelledSales
  linesWithoutCost: number
  revenueWithoutCost: number
  /** The first of their names: nobody reads more. */
  productsWithoutCost: string[]
  /** By the name of the method; what was handed back is taken off. */
  paymentsByMethod: Map<string, number>
  /** Of those: what came after the period. */
  paidLater: Map<string, number>
  /** In the report of one seller, of those: what others took in the period. */
  paidToColleagues: Map<string, number>
  /** What came in the period for sales from before it or, in the report of one seller, for those of others. */
  debtsCollected: Map<string, number>
  creditDue: number
  /** What the customers no longer owe for goods that came back: until the end of the period, and after it. */
  debtsReturned: number
  debtsReturnedLater: number
  /** What they owe in place of insurers, who have refused it after the period. */
  refusedLater: number
  byProduct: ReportLine[]
  byCategory: ReportLine[]
  /** Those with a sale, oldest first. */
  byDay: ReportDay[]
}

export const netRevenue = ({ itemRevenue, returnedRevenue }: SalesReport) => itemRevenue - returnedRevenue
export const netCost = ({ itemCost, returnedCost }: SalesReport) => itemCost - returnedCost

/** What is left of the report's sales once returns are taken off. */
export const netTrade = (report: SalesReport): Trade => ({ revenue: netRevenue(report), cost: netCost(report) })

/** What the days show when something came back: together they make more than the period's profit. */
export const profitBeforeReturns = 'Bénéfice avant retours'

export const profitOf = ({ revenue, cost }: Trade) => revenue - cost

/** Why the figures of a period aren't those that were printed at its end, and what to deduct from the next tax return. */
export const cancelledApart = ({ cancelledLater, earlierCancelled }: SalesReport) => [
  ...cancelledRows('Ventes annulées après cette période', cancelledLater),
  ...cancelledRows('Ventes antérieures annulées', earlierCancelled),
]

const cancelledRows = (title: string, { count, total, tax }: CancelledSales) =>
  [
    { label: `${title} (${count})`, amount: total },
    { label: `${title}, dont taxes`, amount: tax },
  ].filter(({ amount }) => amount > 0)

/**
 * What tells the money that came in the period, to this seller, from the payments of the report's sales, and what was
 * still owed at its end from what is owed now.
 */
export const collectedApart = (report: SalesReport) => [
  ...byMethod('dont payé après cette période', report.paidLater),
  ...byMethod('dont encaissé par des collègues', report.paidToColleagues),
  ...byMethod('Crédits d’autres ventes encaissés', report.debtsCollected),
  ...[
    { label: 'Crédits réduits par des retours', amount: report.debtsReturned },
    { label: 'Crédits réduits par des retours après cette période', amount: report.debtsReturnedLater },
    { label: 'Refus d’assureurs devenus des crédits après cette période', amount: report.refusedLater },
  ].filter(({ amount }) => Math.abs(amount) > amountTolerance),
]

const byMethod = (title: string, amounts: Map<string, number>) =>
  [...amounts].map(([method, amount]) => ({ label: `${title} (${method})`, amount }))

/** None without revenue. What came back was rounded to whole francs: a part of one may be left of it. */
export const marginPercent = (trade: Trade) =>
  roundHalfAway(trade.revenue) > 0 ? (profitOf(trade) / trade.revenue) * 100 : undefined

export const byProfit = (lines: ReportLine[]) => lines.toSorted((a, b) => profitOf(b) - profitOf(a))
export const byQuantity = (lines: ReportLine[]) => lines.toSorted((a, b) => b.quantity - a.quantity)
