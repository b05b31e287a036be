import { eq, type SQL, sql } from 'drizzle-orm'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  CategoriesTable,
  PaymentMethodsTable,
  PaymentsTable,
  ProductsTable,
  ReturnItemsTable,
  ReturnsTable,
  SaleItemsTable,
  SalesTable,
} from '../../data/db/tables'
import { changeInVouchers } from '../../till/host/changeInVouchers'
import type { ReportDay, ReportLine, SalesReport } from '../SalesReport'
import { isIn, momentOfQuarter, type Period, quarter } from './periodSales'

type ProductTrade = Omit<ReportLine, 'label'> & { productId: number; productName: string; category: string }
type QuarterTrade = { quarter: number; revenue: number; cost: number; linesWithoutCost: number; withoutCost: number }
type QuarterSales = {
  quarter: number
  count: number
  total: number
  tax: number
  discount: number
  due: number
  change: number
}

/** More than are ever named, so that it can be told that there are more. */
const mostNamed = 9

/**
 * Sums the sales of a period: everybody's or, with a `userId`, one seller's. A year of a large shop is a quarter of a
 * million lines, so the database adds them up.
 */
export class SalesReportService {
  constructor(private readonly db: AppDatabase) {}

  compute(period: Period, userId?: number): SalesReport {
    return this.db.snapshot(() => this.read(period, userId))
  }

  private read(period: Period, userId?: number): SalesReport {
    const isSold = isIn(SalesTable, period, userId)
    const isReturned = isIn(ReturnsTable, period, userId)
    const sales = this.salesByQuarter(isSold)
    const trade = this.tradeByQuarter(isSold)
    const returns = this.returns(isReturned)
    const sold = this.tradeByProduct(isSold)
    const returned = returns.count > 0 ? this.returnsByProduct(isReturned) : []
    const linesWithoutCost = sum(trade, 'linesWithoutCost')
    return {
      salesCount: sum(sales, 'count'),
      totalSales: sum(sales, 'total'),
      taxCollected: sum(sales, 'tax'),
      discountsGranted: sum(sales, 'discount'),
      itemRevenue: sum(trade, 'revenue'),
      itemCost: sum(trade, 'cost'),
      returnsCount: returns.count,
      returnedRevenue: -sum(returned, 'revenue'),
      returnedCost: -sum(returned, 'cost'),
      linesWithoutCost,
      revenueWithoutCost: sum(trade, 'withoutCost'),
      productsWithoutCost: linesWithoutCost > 0 ? this.productsWithoutCost(isSold) : [],
      paymentsByMethod: this.paymentsByMethod(isSold, sum(sales, 'change'), returns.insurerShare),
      creditDue: sum(sales, 'due'),
      byProduct: linesBy([...sold, ...returned], 'productId', 'productName'),
      byCategory: linesBy([...sold, ...returned], 'category', 'category'),
      byDay: daysOf(sales, trade),
    }
  }

  /** The days alone: a fraction of the work. */
  days(period: Period, userId?: number): ReportDay[] {
    const isSold = isIn(SalesTable, period, userId)
    return daysOf(this.salesByQuarter(isSold), this.tradeByQuarter(isSold))
  }

  private salesByQuarter(isSold: SQL): QuarterSales[] {
    return this.db.all(sql`
      select ${quarter} as quarter, count(*) as count, total(total) as total, total(tax_amount) as tax,
        total(discount_amount) as discount, total(due_amount) as due, total(change_amount) as change
      from ${SalesTable} where ${isSold} group by 1`)
  }

  private tradeByQuarter(isSold: SQL): QuarterTrade[] {
    return this.db.all(sql`
      select ${quarter} as quarter, total(${lineRevenue}) as revenue, total(${lineCost}) as cost,
        sum(${isWithoutCost}) as linesWithoutCost, total(${revenueWithoutCost}) as withoutCost
      from ${soldLines} where ${isSold} group by 1`)
  }

  private tradeByProduct(isSold: SQL): ProductTrade[] {
    return this.withCategories(sql`
      select ${SaleItemsTable.productId} as productId, product_name as productName, total(quantity) as quantity,
        total(${lineRevenue}) as revenue, total(${lineCost}) as cost, total(${revenueWithoutCost}) as revenueWithoutCost
      from ${soldLines} where ${isSold} group by 1`)
  }

  /** Below zero. A return was recorded with the sale's discount already taken off. */
  private returnsByProduct(isReturned: SQL): ProductTrade[] {
    const { productId, productName, quantity, subtotal, returnId, saleItemId } = ReturnItemsTable
    return this.withCategories(sql`
      select ${productId} as productId, ${productName} as productName, -total(${quantity}) as quantity,
        -total(${subtotal}) as revenue, -total(${quantity} * cost_price) as cost, 0 as revenueWithoutCost
      from ${ReturnsTable} join ${ReturnItemsTable} on ${eq(returnId, ReturnsTable.id)}
      join ${SaleItemsTable} on ${eq(SaleItemsTable.id, saleItemId)}
      where ${isReturned} group by 1`)
  }

  private withCategories(trade: SQL): ProductTrade[] {
    return this.db.all(sql`
      select trade.*, coalesce(${CategoriesTable.name}, 'Sans catégorie') as category from (${trade}) trade
      left join ${ProductsTable} on ${ProductsTable.id} = trade.productId
      left join ${CategoriesTable} on ${eq(CategoriesTable.id, ProductsTable.categoryId)}`)
  }

  private productsWithoutCost(isSold: SQL): string[] {
    const rows = this.db.all<{ name: string }>(sql`
      select product_name as name from ${soldLines} where ${isSold} and ${isWithoutCost}
      group by product_name order by min(${SaleItemsTable.id}) limit ${mostNamed}`)
    return rows.map(({ name }) => name)
  }

  private returns(isReturned: SQL): { count: number; insurerShare: number } {
    return this.db.get(sql`
      select count(*) as count, total(insurer_amount) as insurerShare from ${ReturnsTable} where ${isReturned}`)!
  }

  /** What stayed in the drawer and what insurers still owe: change and their part of returns are taken off. */
  private paymentsByMethod(isSold: SQL, change: number, insurerShare: number): Map<string, number> {
    const { id, name, isCash, slug } = PaymentMethodsTable
    const paid = this.db.all<{ name: string; amount: number }>(sql`
      select coalesce(${name}, 'Autre') as name, total(amount) as amount
      from ${SalesTable} join ${PaymentsTable} on ${eq(PaymentsTable.saleId, SalesTable.id)}
      left join ${PaymentMethodsTable} on ${eq(id, PaymentsTable.paymentMethodId)}
      where ${isSold} group by 1 order by min(${PaymentsTable.id})`)
    const amounts = new Map(paid.map(({ name, amount }) => [name, amount]))
    const takeOff = (amount: number, isFrom: SQL) => {
      const method = amount > 0 && this.db.select({ name }).from(PaymentMethodsTable).where(isFrom).orderBy(id).get()
      if (method) amounts.set(method.name, (amounts.get(method.name) ?? 0) - amount)
    }
    takeOff(change - changeInVouchers(this.db, isSold), eq(isCash, true))
    for (const [name, amount] of amounts) if (Math.abs(amount) < 0.5) amounts.delete(name)
    takeOff(insurerShare, eq(slug, 'tiers-payant'))
    return amounts
  }
}

const soldLines = sql`${SalesTable} join ${SaleItemsTable} on ${eq(SaleItemsTable.saleId, SalesTable.id)}`
/** With its share of the sale's discount. */
const lineRevenue = sql`(${SaleItemsTable.subtotal} * iif(${SalesTable.subtotal} > 0,
  (${SalesTable.subtotal} - ${SalesTable.discountAmount}) / ${SalesTable.subtotal}, 1))`
const lineCost = sql`(quantity * cost_price)`
const isWithoutCost = sql`cost_price <= 0`
const revenueWithoutCost = sql`iif(${isWithoutCost}, ${lineRevenue}, 0)`

const sum = <Name extends string>(rows: Record<Name, number>[], figure: Name) =>
  rows.reduce((sum, row) => sum + row[figure], 0)

function linesBy(trades: ProductTrade[], key: 'productId' | 'category', label: 'productName' | 'category') {
  const lines = new Map<number | string, ReportLine>()
  for (const trade of trades) {
    const line = lines.get(trade[key]) ?? {
      label: trade[label],
      quantity: 0,
      revenue: 0,
      cost: 0,
      revenueWithoutCost: 0,
    }
    line.quantity += trade.quantity
    line.revenue += trade.revenue
    line.cost += trade.cost
    line.revenueWithoutCost += trade.revenueWithoutCost
    lines.set(trade[key], line)
  }
  return [...lines.values()]
}

/** Both lists are by time. */
function daysOf(sales: QuarterSales[], trade: QuarterTrade[]): ReportDay[] {
  const days = new Map<number, ReportDay>()
  for (const { quarter, count, total } of sales) {
    const day = startOfDay(momentOfQuarter(quarter))
    const known = days.get(day.getTime()) ?? { day, salesCount: 0, salesTotal: 0, revenue: 0, cost: 0 }
    known.salesCount += count
    known.salesTotal += total
    days.set(day.getTime(), known)
  }
  for (const { quarter, revenue, cost } of trade) {
    const day = days.get(startOfDay(momentOfQuarter(quarter)).getTime())!
    day.revenue += revenue
    day.cost += cost
  }
  return [...days.values()]
}
