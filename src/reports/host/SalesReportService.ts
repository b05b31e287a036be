/*
 * Draws up the report of a period from sales, returns, payments and cancellations. `SalesSums`
 * first adds up the sales and their lines; returns then go into the same product sums as negative
 * trade, and only after that are products and categories read out. Payments, debts and refusals
 * come from queries of their own, which differ mainly in whether the date of the sale, of the
 * payment or of the return decides. With a `userId`, sales go by their seller, but returns and
 * collected debts by whoever took them.
 */
import { and, between, eq, gt, lt, lte, ne, or, type SQL, sql } from 'drizzle-orm'
import { amountTolerance } from '../../common/amounts'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { ChargedRefusalsTable, ReturnCreditsTable } from '../../data/db/ownTables'
import { readRows } from '../../data/db/readRows'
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
import { voucherSumForSales } from '../../till/host/voucherSumForSales'
import type { ReportDay, ReportLine, SalesReport } from '../SalesReport'
import { isIn, type Period } from './periodSales'
import { addTrade, SalesSums } from './SalesSums'

/** Sums the sales of a period: everybody's or, with a `userId`, one seller's. */
export class SalesReportService {
  constructor(private readonly db: AppDatabase) {}

  compute(period: Period, userId?: number): SalesReport {
    // The figures come from many queries and have to fit together, so all of them run within one
    // snapshot.
    return this.db.snapshot(() => this.read(period, userId))
  }

  private read(period: Period, userId?: number): SalesReport {
    // Goes by the return's own date and user, not by those of its sale.
    const isReturned = isIn(ReturnsTable, period, userId)
    const sold = new SalesSums(this.db, period, userId)
    const { byDay, linesWithoutCost } = sold
    const returns = this.returns(isReturned)
    const returned = returns.count > 0 ? this.returnsByProduct(isReturned) : []
    // The rest pattern makes a new object, which matters because `addTrade` may keep it and add to
    // it later. Were the row itself stored, a second return under the same key would change
    // `returned` and distort the sums taken from it below.
    for (const { productId, ...trade } of returned) sold.addProduct(productId, trade)
    const byProduct = [...sold.byProduct.values()]
    const { from, to } = period
    const { createdAt, updatedAt } = SalesTable
    // Sales figures and `byDay` are before returns, which are told apart as positive amounts;
    // `byProduct` and `byCategory` are after them. `paidLater` and `refusedLater` single out what
    // happened after the period to sales within it.
    return {
      salesCount: sum(byDay, 'salesCount'),
      totalSales: sum(byDay, 'salesTotal'),
      taxCollected: sold.tax,
      discountsGranted: sold.discount,
      itemRevenue: sum(byDay, 'revenue'),
      itemCost: sum(byDay, 'cost'),
      returnsCount: returns.count,
      returnedRevenue: -sum(returned, 'revenue'),
      returnedCost: -sum(returned, 'cost'),
      returnedTax: returns.tax,
      cancelledLater: this.cancelled(between(createdAt, from, to), gt(updatedAt, to), userId),
      earlierCancelled: this.cancelled(lt(createdAt, from), between(updatedAt, from, to), userId),
      linesWithoutCost,
      revenueWithoutCost: sum(byProduct, 'revenueWithoutCost'),
      productsWithoutCost: [...sold.productsWithoutCost],
      paymentsByMethod: this.paymentsByMethod(isIn(SalesTable, period, userId), sold.change, returns.insurerShare),
      paidLater: this.paid(and(isIn(SalesTable, period, userId), gt(PaymentsTable.createdAt, period.to))),
      paidToColleagues: userId === undefined ? new Map() : this.paid(isPaidToColleague(period, userId)),
      debtsCollected: this.paid(isDebtCollected(period, userId)),
      creditDue: sold.due,
      debtsReturned: this.debtsReturned(and(isIn(SalesTable, period, userId), lte(ReturnsTable.createdAt, to))),
      debtsReturnedLater: this.debtsReturned(and(isIn(SalesTable, period, userId), gt(ReturnsTable.createdAt, to))),
      refusedLater: this.refused(and(isIn(SalesTable, period, userId), gt(ChargedRefusalsTable.createdAt, period.to))),
      byProduct,
      byCategory: this.byCategory(sold.byProduct),
      byDay,
    }
  }

  days(period: Period, userId?: number): ReportDay[] {
    // Returns are not taken off here, as they belong to no day.
    return new SalesSums(this.db, period, userId).byDay
  }

  /** Below zero. A return was recorded with the sale's discount already taken off. */
  private returnsByProduct(isReturned: SQL): (ReportLine & { productId: number })[] {
    // Cost comes from the line once sold, so an item whose sale line isn't found is left out. A
    // product returned under two names gives two rows, which `addProduct` joins again unless it is
    // a service.
    const { productId, productName, quantity, subtotal, returnId, saleItemId } = ReturnItemsTable
    return this.db.all(sql`
      select ${productId} as productId, ${productName} as label, -total(${quantity}) as quantity,
        -total(${subtotal}) as revenue, -total(${quantity} * cost_price) as cost, 0 as revenueWithoutCost
      from ${ReturnsTable} join ${ReturnItemsTable} on ${eq(returnId, ReturnsTable.id)}
      join ${SaleItemsTable} on ${eq(SaleItemsTable.id, saleItemId)}
      where ${isReturned} group by 1, 2`)
  }

  private byCategory(byProduct: SalesSums['byProduct']): ReportLine[] {
    if (byProduct.size === 0) return []
    // Deleted categories are read as well, so that earlier sales keep their category's name.
    const categories = new Map(
      this.db
        .select()
        .from(CategoriesTable)
        .all()
        .map(({ id, name }) => [id, name]),
    )
    const { id, categoryId } = ProductsTable
    const products = readRows<[id: number, categoryId: number | null]>(this.db, [id, categoryId], sql`${ProductsTable}`)
    // Services are keyed by name in `byProduct`, hence the wider key type: a name finds no product
    // here and ends up under `Sans catégorie`, as does a product without a category.
    const categoryOf = new Map<number | string, number | null>(products)
    const lines = new Map<string, ReportLine>()
    for (const [product, trade] of byProduct) {
      const label = categories.get(categoryOf.get(product) ?? 0) ?? 'Sans catégorie'
      // Copied, because `addTrade` adds to the first line it gets and would otherwise alter the
      // product's own figures. Categories of the same name become one line.
      addTrade(lines, label, { ...trade, label })
    }
    return [...lines.values()]
  }

  private returns(isReturned: SQL): { count: number; insurerShare: number; tax: number } {
    // An aggregate without grouping gives exactly one row, and `total` gives 0 where `sum` would
    // give null, so the assertion holds without returns, too.
    return this.db.get(sql`
      select count(*) as count, total(insurer_amount) as insurerShare, total(tax_amount) as tax
      from ${ReturnsTable} where ${isReturned}`)!
  }

  /** Nothing changes a cancelled sale any more. */
  private cancelled(isSold: SQL, isCancelled: SQL, userId?: number): SalesReport['cancelledLater'] {
    const { status, total, taxAmount } = SalesTable
    // `and` skips what is undefined, so without a `userId` everybody's sales count. `updatedAt`
    // serves as the time of cancelling.
    const isOfSeller = userId === undefined ? undefined : eq(SalesTable.userId, userId)
    return this.db.get(sql`
      select count(*) as count, total(${total}) as total, total(${taxAmount}) as tax
      from ${SalesTable} where ${status} = 'cancelled' and ${and(isSold, isCancelled, isOfSeller)}`)!
  }

  /** What a return neither paid back nor credited has lowered the debt of its sale. */
  private debtsReturned(isMeant: SQL | undefined): number {
    // 900 + 100 - 0 - 300 - 50 lowers the debt by 650. Without `ifnull`, a return with no credit
    // would come to null and `total` would pass over it.
    const { id, saleId, subtotal, taxAmount, insurerAmount, total } = ReturnsTable
    return this.db.get<{ amount: number }>(sql`
      select total(${subtotal} + ${taxAmount} - ${insurerAmount} - ${total} - ifnull(${ReturnCreditsTable.amount}, 0))
        as amount
      from ${ReturnsTable} join ${SalesTable} on ${eq(SalesTable.id, saleId)}
      left join ${ReturnCreditsTable} on ${eq(ReturnCreditsTable.returnId, id)}
      where ${isMeant}`)!.amount
  }

  private refused(isMeant: SQL | undefined): number {
    const { saleId, amount } = ChargedRefusalsTable
    return this.db.get<{ amount: number }>(sql`
      select total(${amount}) as amount
      from ${ChargedRefusalsTable} join ${SalesTable} on ${eq(SalesTable.id, saleId)} where ${isMeant}`)!.amount
  }

  /** By the name of the method. What insurers owe hasn't been paid. */
  private paid(isMeant: SQL | undefined): Map<string, number> {
    // Ordered by each method's first payment, an order the `Map` keeps. Payments whose method has
    // no row are left out here, while `paymentsByMethod` gathers them under `Autre`.
    const { id, name, slug } = PaymentMethodsTable
    const paid = this.db.all<{ name: string; amount: number }>(sql`
      select ${name} as name, total(amount) as amount
      from ${PaymentsTable} join ${SalesTable} on ${eq(SalesTable.id, PaymentsTable.saleId)}
      join ${PaymentMethodsTable} on ${eq(id, PaymentsTable.paymentMethodId)}
      where ${and(ne(slug, 'tiers-payant'), isMeant)} group by 1 having total(amount) <> 0 order by min(${PaymentsTable.id})`)
    return new Map(paid.map(({ name, amount }) => [name, amount]))
  }

  /** What stayed in the drawer and what insurers still owe: change and their part of returns are taken off. */
  private paymentsByMethod(isSold: SQL, change: number, insurerShare: number): Map<string, number> {
    // The date of payment plays no part: money that came in after the period counts with its sale.
    const { id, name, isCash, slug } = PaymentMethodsTable
    const paid = this.db.all<{ name: string; amount: number }>(sql`
      select coalesce(${name}, 'Autre') as name, total(amount) as amount
      from ${SalesTable} join ${PaymentsTable} on ${eq(PaymentsTable.saleId, SalesTable.id)}
      left join ${PaymentMethodsTable} on ${eq(id, PaymentsTable.paymentMethodId)}
      where ${isSold} group by 1 order by min(${PaymentsTable.id})`)
    const amounts = new Map(paid.map(({ name, amount }) => [name, amount]))
    // Takes a positive amount off the first matching method by id, and does nothing if there is
    // none. A method without payments starts from 0 and goes below: an insurer's part of 300 in a
    // return gives -300.
    const takeOff = (amount: number, isFrom: SQL) => {
      const method = amount > 0 && this.db.select({ name }).from(PaymentMethodsTable).where(isFrom).orderBy(id).get()
      if (method) amounts.set(method.name, (amounts.get(method.name) ?? 0) - amount)
    }
    // Change given as a voucher never left the drawer: with 1500 of change and 500 in vouchers,
    // 10,000 in cash becomes 9000.
    takeOff(change - voucherSumForSales(this.db, isSold), eq(isCash, true))
    // Runs after the change is off, so cash that went out again entirely isn't listed. The
    // insurers' part follows later, and its remainder stays whatever its size.
    for (const [name, amount] of amounts) if (Math.abs(amount) < amountTolerance) amounts.delete(name)
    takeOff(insurerShare, eq(slug, 'tiers-payant'))
    return amounts
  }
}

/** A credit note pays debts, too, and brings no money. */
const isMoney = ne(PaymentMethodsTable.slug, 'avoir')

/** Of what was sold before the period or, for one seller, by others. */
function isDebtCollected({ from, to }: Period, userId?: number): SQL | undefined {
  // `isIn` won't do, as it ties the sale to the period; here the payment's date decides. For one
  // seller, a colleague's sale counts even within the period, but not an own one.
  const isBefore = lt(SalesTable.createdAt, from)
  return and(
    isMoney,
    eq(SalesTable.status, 'completed'),
    between(PaymentsTable.createdAt, from, to),
    userId === undefined
      ? isBefore
      : and(eq(PaymentsTable.userId, userId), or(isBefore, ne(SalesTable.userId, userId))),
  )
}

/**
 * What a colleague took after the period is left to `paidLater`.
 */
const isPaidToColleague = (period: Period, userId: number) =>
  and(
    isMoney,
    isIn(SalesTable, period, userId),
    lte(PaymentsTable.createdAt, period.to),
    ne(PaymentsTable.userId, userId),
  )

/**
 * Gives 0 for no rows.
 */
const sum = <Name extends string>(rows: Record<Name, number>[], figure: Name) =>
  rows.reduce((sum, row) => sum + row[figure], 0)
