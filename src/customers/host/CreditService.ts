/*
 * Reads from the sales, payments and returns what customers owe, and keeps no sums of its own.
 * Open credits are listed and totalled under one shared condition, so that a list and its summary
 * agree. A situation sums up one customer's debt and how late it is, and a statement puts that
 * situation beside the movements that led to it. Purchases and returns are turned into debit and
 * credit lines separately, then joined for the running balance.
 */
import { and, asc, eq, gt, inArray, sql } from 'drizzle-orm'
import { amountTolerance } from '../../common/amounts'
import { matchesSearch, searchableText, searchWords } from '../../common/foldSearchText'
import { groupBy } from '../../common/groupBy'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { CustomersTable, PaymentMethodsTable, PaymentsTable, ReturnsTable, SalesTable } from '../../data/db/tables'
import { type AccountStatement, balanced, type StatementLine } from '../AccountStatement'
import type { CreditSale, CreditSummary } from '../CreditSale'
import type { CreditSituation } from '../CreditSituation'
import { CustomersRepository } from './CustomersRepository'

/**
 * The balance depends on the lines before it, so it is left out until `balanced` has them all.
 */
type MovedAccount = Omit<StatementLine, 'balance'>

const { id, customerId, createdAt, dueDate, dueAmount, status, paymentStatus, reference } = SalesTable

/** As `createIndexes` has it: 30 days after the sale when no date was set. */
const effectiveDueDate = sql<number>`ifnull(${dueDate}, ${createdAt} + 2592000)`

/**
 * Anything above 0 counts as open here, whereas `situation` passes over sums within the tolerance.
 * A sale with 0.3 due is therefore listed, yet adds nothing to what its customer owes there.
 */
const isOpen = sql`${dueAmount} > 0 and ${status} = 'completed' and ${paymentStatus} in ('pending', 'partial')`

/** What is owed on sales; it only reads. */
export class CreditService {
  private readonly customers: CustomersRepository

  constructor(private readonly db: AppDatabase) {
    this.customers = new CustomersRepository(db)
  }

  situation(ofCustomer: number, now = new Date()): CreditSituation {
    // This is the date as stored, without the 30 days that the lists assume. A sale with no due
    // date compares as null: it is owed, but neither late nor next.
    const isOverdue = sql`${dueDate} < ${now}`
    // Without grouping, the query gives one row even for a customer with no sales. `total` is then
    // 0 and `min` is null. Raw SQL hands back the dates as seconds, not as `Date` objects, which
    // is why they are converted below.
    const row = this.db.get<{
      owed: number
      overdueCount: number
      overdueAmount: number
      oldestDueDate: number | null
      nextDueDate: number | null
    }>(sql`
      select total(${dueAmount}) as owed,
        count(*) filter (where ${isOverdue}) as overdueCount,
        total(${dueAmount}) filter (where ${isOverdue}) as overdueAmount,
        min(${dueDate}) filter (where ${isOverdue}) as oldestDueDate,
        min(${dueDate}) filter (where ${dueDate} >= ${now}) as nextDueDate
      from ${SalesTable}
      where ${customerId} = ${ofCustomer} and ${status} = 'completed' and ${dueAmount} > ${amountTolerance}`)!
    const { owed, overdueCount, overdueAmount, oldestDueDate, nextDueDate } = row
    // Only full days count: a debt 20 hours late is overdue with 0 days, and one 3 days and 20
    // hours late gives 3. An unknown customer throws here, through `customerById`.
    return {
      customer: this.customers.customerById(ofCustomer),
      owed,
      overdueCount,
      overdueAmount,
      maxDaysLate: oldestDueDate === null ? 0 : Math.floor((now.getTime() / 1000 - oldestDueDate) / (24 * 3600)),
      nextDueDate: nextDueDate === null ? null : new Date(nextDueDate * 1000),
    }
  }

  /** Every sale with something due, however little. */
  creditSummary(search = ''): CreditSummary {
    return this.db.get(sql`
      select count(*) as count, total(${dueAmount}) as total from ${SalesTable}
      where ${isOpen} and ${this.isSearched(search)}`)!
  }

  /** The most urgent first: `count` of them, from this place on. */
  creditSales(search: string, from: number, count: number): CreditSale[] {
    // The id settles the order of sales due at the same moment. Without it, a sale could show up
    // on two pages or on none.
    return this.selectSales()
      .where(and(isOpen, this.isSearched(search)))
      .orderBy(effectiveDueDate, asc(id))
      .limit(count)
      .offset(from)
      .all()
  }

  /** Oldest first. */
  creditSalesOfCustomer(ofCustomer: number): CreditSale[] {
    return this.selectSales()
      .where(and(isOpen, eq(customerId, ofCustomer)))
      .orderBy(asc(createdAt), asc(id))
      .all()
  }

  /**
   * The left join keeps sales that have no customer, with a null name. `paidAmount` is what stayed
   * in the shop: 12,000 handed over with 2100 of change gives 9900. `mapWith` makes a `Date` of
   * the computed due date, which would otherwise come back as a number.
   */
  private selectSales() {
    const { total, paidAmount, changeAmount } = SalesTable
    return this.db
      .select({
        id,
        reference,
        customerId,
        total,
        dueAmount,
        createdAt,
        paidAmount: sql<number>`${paidAmount} - ${changeAmount}`,
        dueDate: effectiveDueDate.mapWith(dueDate),
        customerName: CustomersTable.name,
      })
      .from(SalesTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, customerId))
  }

  /** By ticket number, or by customer as everywhere: the database knows no accents. */
  private isSearched(search: string) {
    // Only customers with an open credit are read and compared here in memory, and their ids then
    // go back into the query. A ticket must contain all the words in its reference. No words at
    // all means no filter.
    const words = searchWords(search)
    if (words.length === 0) return sql`true`
    // From here on `id` is the customer's and hides the sale's id from the top of the file.
    const { id, name, phone } = CustomersTable
    const owes = sql`${id} in (select ${customerId} from ${SalesTable} where ${isOpen})`
    const owing = this.db.select({ id, name, phone }).from(CustomersTable).where(owes).all()
    const found = owing.filter(({ name, phone }) => matchesSearch(searchableText([name, phone]), words))
    const isTicket = and(...words.map(word => sql`instr(lower(${reference}), ${word}) > 0`))
    // The outer brackets matter: callers join this to `isOpen` with `and`, and a bare `or` would
    // let in settled sales of the customers found.
    return sql`(${isTicket} or ${customerId} ${amongIds(found.map(({ id }) => id))})`
  }

  /**
   * The lines come as all purchases with their payments, then all returns, so they needn't be in
   * order of date when `balanced` gets them.
   */
  statement(ofCustomer: number): AccountStatement {
    return {
      situation: this.situation(ofCustomer),
      lines: balanced([...this.purchaseLines(ofCustomer), ...this.returnLines(ofCustomer)]),
    }
  }

  private purchaseLines(ofCustomer: number): MovedAccount[] {
    const isTheirs = and(eq(customerId, ofCustomer), eq(status, 'completed'))
    const sales = this.db.select().from(SalesTable).where(isTheirs).orderBy(asc(id)).all()
    // `is not` also holds for null, so a payment whose method can't be found stays in; with `<>`
    // it would drop out and the balance would be too high. Payments of sales that aren't completed
    // are left out together with their sales.
    const payments = this.db
      .select({ payment: PaymentsTable, method: PaymentMethodsTable.name })
      .from(PaymentsTable)
      .leftJoin(PaymentMethodsTable, eq(PaymentMethodsTable.id, PaymentsTable.paymentMethodId))
      .where(
        and(
          inArray(PaymentsTable.saleId, this.db.select({ id }).from(SalesTable).where(isTheirs)),
          // One that was taken back stays at nothing.
          gt(PaymentsTable.amount, 0),
          // A credit note stands there as a whole, when the goods came back.
          sql`${PaymentMethodsTable.slug} is not 'avoir'`,
        ),
      )
      .orderBy(asc(PaymentsTable.id))
      .all()
    const bySale = groupBy(payments, ({ payment }) => payment.saleId)
    return sales.flatMap(sale => {
      const { reference, createdAt: date, total, changeAmount, dueDate } = sale
      // Payments less than a minute away from the sale count as made with it and are merged into
      // one line; from 60 seconds on, each gets its own.
      const isAtPurchase = ({ payment }: (typeof payments)[number]) =>
        Math.abs(payment.createdAt.getTime() - date.getTime()) < 60_000
      const paid = bySale.get(sale.id) ?? []
      // The sum starts below zero by the change given back: 5500 paid with 500 of change settles
      // 5000. Nothing paid at the purchase gives no line.
      const atPurchase = paid.filter(isAtPurchase).reduce((sum, { payment }) => sum + payment.amount, -changeAmount)
      const later = paid.filter(payment => !isAtPurchase(payment))
      return [
        { date, label: `Achat · ticket ${reference}`, debit: total, credit: 0, dueDate },
        ...(atPurchase > amountTolerance ? [settled(date, "Réglé à l'achat", atPurchase)] : []),
        ...later.map(({ payment, method }) =>
          settled(
            payment.createdAt,
            ['Règlement', method, `(ticket ${reference})`].filter(Boolean).join(' '),
            payment.amount,
          ),
        ),
      ]
    })
  }

  /** What a return took off the debt of its sale, and what it left on the account. What was paid back moves nothing. */
  private returnLines(ofCustomer: number): MovedAccount[] {
    const isTheirs = and(eq(ReturnsTable.customerId, ofCustomer), eq(ReturnsTable.status, 'completed'))
    const returns = this.db.select().from(ReturnsTable).where(isTheirs).orderBy(asc(ReturnsTable.id)).all()
    return returns.flatMap(
      ({ createdAt, reference, subtotal, taxAmount, insurerAmount, total, type, refundMethod }) => {
        const isCreditNote = type === 'credit' || refundMethod === 'credit'
        // Goods for 3000 with 540 of tax, of which the insurer bore 40, are worth 3500 to the
        // customer. If 2500 were paid back, 1000 goes to the account; if all 3500 were, nothing
        // does. For a credit note the total isn't money handed out, so it isn't taken off.
        const credit = subtotal + taxAmount - insurerAmount - (isCreditNote ? 0 : total)
        return credit > amountTolerance ? [settled(createdAt, `Avoir · retour ${reference}`, credit)] : []
      },
    )
  }
}

const settled = (date: Date, label: string, credit: number): MovedAccount => ({
  date,
  label,
  debit: 0,
  credit,
  dueDate: null,
})
