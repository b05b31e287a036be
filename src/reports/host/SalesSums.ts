import { eq, inArray, type SQL, sql } from 'drizzle-orm'
import { dutyFeeSku, houseServiceSkus, repairLabour } from '../../catalog/houseArticles'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PromotedLinesTable } from '../../data/db/ownTables'
import { readRows } from '../../data/db/readRows'
import { ProductsTable, SaleItemsTable, SalesTable } from '../../data/db/tables'
import type { ReportDay, ReportLine } from '../SalesReport'
import { isIn, type Period, quarterSeconds } from './periodSales'

/** A sale whose lines are still to be added. */
interface Sale {
  day: ReportDay
  subtotal: number
  /** What its discount leaves of each line, but for what a promotion has taken off some of them. */
  share: number
}

/** More than are ever named, so that it can be told that there are more. */
const mostNamed = 9

const month = 31 * 24 * 3600 * 1000

/** What the sales of a period come to: everybody's or, with a `userId`, one seller's. */
export class SalesSums {
  tax = 0
  discount = 0
  due = 0
  change = 0
  linesWithoutCost = 0
  readonly productsWithoutCost = new Set<string>()
  /** By id or, for services, by name: many of them are sold under one article of the house. */
  readonly byProduct = new Map<number | string, ReportLine>()
  private readonly serviceIds: Set<number>
  /** Bought from nobody: what they bring is all profit. */
  private readonly costlessIds: Set<number>
  private readonly days = new Map<number, ReportDay>()
  private readonly dayOfQuarter = new Map<number, ReportDay>()

  /** A year of a large shop is a quarter of a million lines: a month is read at a time. */
  constructor(
    private readonly db: AppDatabase,
    { from, to }: Period,
    userId?: number,
  ) {
    const { id, sku } = ProductsTable
    const idsOf = (skus: string[]) => {
      const rows = db.select({ id }).from(ProductsTable).where(inArray(sku, skus)).all()
      return new Set(rows.map(({ id }) => id))
    }
    this.serviceIds = idsOf(houseServiceSkus)
    this.costlessIds = idsOf([dutyFeeSku, repairLabour.sku])
    for (let start = from.getTime(); start <= to.getTime(); start += month) {
      const end = Math.min(start + month - 1000, to.getTime())
      const isSold = isIn(SalesTable, { from: new Date(start), to: new Date(end) }, userId)
      const sales = this.addSales(isSold)
      if (sales.size > 0) this.addLines(sales, isSold)
    }
  }

  /** Oldest first. */
  get byDay(): ReportDay[] {
    return [...this.days.values()].sort((a, b) => a.day.getTime() - b.day.getTime())
  }

  addProduct(productId: number, trade: ReportLine): void {
    addTrade(this.byProduct, this.serviceIds.has(productId) ? trade.label : productId, trade)
  }

  private addSales(isSold: SQL): Map<number, Sale> {
    const { id, createdAt, subtotal, total, taxAmount, discountAmount, dueAmount, changeAmount } = SalesTable
    type Sold = [
      id: number,
      seconds: number,
      subtotal: number,
      total: number,
      ...others: [number, number, number, number],
    ]
    const columns = [id, createdAt, subtotal, total, taxAmount, discountAmount, dueAmount, changeAmount]
    const rows = readRows<Sold>(this.db, columns, sql`${SalesTable} where ${isSold}`)
    const sales = new Map<number, Sale>()
    for (const [id, createdAt, subtotal, total, tax, discount, due, change] of rows) {
      const day = this.dayOf(createdAt)
      day.salesCount++
      day.salesTotal += total
      this.tax += tax
      this.discount += discount
      this.due += due
      this.change += change
      sales.set(id, { day, subtotal, share: subtotal > 0 ? (subtotal - discount) / subtotal : 1 })
    }
    return sales
  }

  /** By line, what a promotion has taken off it: that is no part of the discount that all lines share. */
  private promotedLines(sales: Map<number, Sale>, isSold: SQL): Map<number, number> {
    const { saleItemId, discount } = PromotedLinesTable
    const { id, saleId } = SaleItemsTable
    const rows = readRows<[saleId: number, id: number, discount: number]>(
      this.db,
      [saleId, id, discount],
      sql`${SalesTable} join ${SaleItemsTable} on ${eq(saleId, SalesTable.id)}
        join ${PromotedLinesTable} on ${eq(saleItemId, id)}
        where ${isSold} and ${SalesTable.discountAmount} > 0`,
    )
    for (const [saleId, , discount] of rows) {
      const sale = sales.get(saleId)!
      sale.share += discount / sale.subtotal
    }
    return new Map(rows.map(([, id, discount]) => [id, discount]))
  }

  private addLines(sales: Map<number, Sale>, isSold: SQL): void {
    const promoted = this.promotedLines(sales, isSold)
    const { id, saleId, productId, productName, quantity, subtotal, costPrice } = SaleItemsTable
    type Line = [
      id: number,
      saleId: number,
      productId: number,
      label: string,
      quantity: number,
      subtotal: number,
      price: number,
    ]
    const lines = readRows<Line>(
      this.db,
      [id, saleId, productId, productName, quantity, subtotal, costPrice],
      sql`${SalesTable} join ${SaleItemsTable} on ${eq(saleId, SalesTable.id)} where ${isSold}`,
    )
    for (const [id, saleId, productId, label, quantity, subtotal, costPrice] of lines) {
      const { day, share } = sales.get(saleId)!
      const revenue = subtotal * share - (promoted.get(id) ?? 0)
      const cost = quantity * costPrice
      const lacksCost = costPrice <= 0 && !this.costlessIds.has(productId)
      if (lacksCost) {
        this.linesWithoutCost++
        if (this.productsWithoutCost.size < mostNamed) this.productsWithoutCost.add(label)
      }
      day.revenue += revenue
      day.cost += cost
      this.addProduct(productId, { label, quantity, revenue, cost, revenueWithoutCost: lacksCost ? revenue : 0 })
    }
  }

  /** Dates are slow to reckon with, and a day begins on a quarter of an hour everywhere, whatever the clocks do. */
  private dayOf(seconds: number): ReportDay {
    const quarter = Math.floor(seconds / quarterSeconds)
    const known = this.dayOfQuarter.get(quarter)
    if (known) return known
    const midnight = startOfDay(new Date(seconds * 1000))
    const day = this.days.get(midnight.getTime()) ?? {
      day: midnight,
      salesCount: 0,
      salesTotal: 0,
      revenue: 0,
      cost: 0,
    }
    this.days.set(midnight.getTime(), day)
    this.dayOfQuarter.set(quarter, day)
    return day
  }
}

/** Adds to what is known of the same product or category. */
export function addTrade<Key>(lines: Map<Key, ReportLine>, key: Key, trade: ReportLine): void {
  const line = lines.get(key)
  if (!line) {
    lines.set(key, trade)
    return
  }
  line.quantity += trade.quantity
  line.revenue += trade.revenue
  line.cost += trade.cost
  line.revenueWithoutCost += trade.revenueWithoutCost
}
