/*
 * Opens, follows and closes the till sessions in the database. Opening notes the last ids of
 * sales, payments and returns in a ledger row; each sale then refreshes the totals on the
 * session's own row, and closing stores the whole encoded report in the ledger. From then on that
 * stored report is what a reader gets, while an open session's figures are computed from its
 * records on each call. The lists of sessions share one query, which also supplies the name of the
 * user.
 */
import { and, asc, desc, eq, isNotNull, isNull, lt, ne, notInArray, or, sql } from 'drizzle-orm'
import { startOfDay } from '../../common/days'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SessionLedgersTable, SessionRefundsTable } from '../../data/db/ownTables'
import { queueRowInsert, queueRowUpdate } from '../../data/db/syncQueue'
import {
  type CashMovement,
  CashMovementsTable,
  type CashRegister,
  CashRegistersTable,
  PaymentsTable,
  ReturnsTable,
  SalesTable,
  UsersTable,
} from '../../data/db/tables'
import { signedInUsers } from '../../link/host/pages'
import { decode, encode } from '../../link/protocol'
import { Refused } from '../../link/Refused'
import { CashMovementCategory } from '../CashMovementCategory'
import { type CashSessionReport, type SessionSales, salesFigures, sessionFigures } from '../CashSessionReport'
import { readPaymentMethods, readSessionRecords } from './readSessionRecords'
import { SessionTotals } from './SessionTotals'

export interface CashSessionListItem {
  register: CashRegister
  /** None when the account no longer exists. */
  userName: string | null
}

interface NewMovement extends Pick<CashMovement, 'category' | 'amount' | 'userId'> {
  reason?: string | null
  reference?: string | null
}

const noOpenRegister = 'Aucune caisse ouverte'

/** The till sessions: one user's drawer, from its float to the count of what is in it. */
export class CashRegisterRepository {
  /**
   * Keeps sums in memory between sales, so it has to live as long as the repository. A new one for
   * each call would read the whole session again.
   */
  private readonly totals: SessionTotals

  constructor(private readonly db: AppDatabase) {
    this.totals = new SessionTotals(db)
  }

  /**
   * Gives one row at most, which relies on openRegister refusing a second open session for the
   * same user.
   */
  findOpenRegister(userId: number): CashRegister | undefined {
    return this.db
      .select()
      .from(CashRegistersTable)
      .where(and(eq(CashRegistersTable.userId, userId), eq(CashRegistersTable.status, 'open')))
      .get()
  }

  findRegister(id: number): CashRegister | undefined {
    return this.db.select().from(CashRegistersTable).where(eq(CashRegistersTable.id, id)).get()
  }

  /** Refuses when this isn't the user's open session. */
  demandOpenRegister(id: number, userId: number): CashRegister {
    const register = this.findOpenRegister(userId)
    // Also refuses when the user has no open session, since undefined then differs from the id.
    if (register?.id !== id) throw new Refused(noOpenRegister)
    return register
  }

  openRegister(userId: number, openingAmount: number): CashRegister {
    if (this.findOpenRegister(userId)) throw new Refused('Une caisse est déjà ouverte pour cet utilisateur')
    const id = this.db.insert(CashRegistersTable, { userId, openingAmount })
    queueRowInsert(this.db, 'cash_registers', id)
    // These ids mark where the session starts. They must be read before anything is sold in it,
    // and unlike dates they don't depend on the clock.
    this.db.insert(SessionLedgersTable, {
      registerId: id,
      saleBefore: this.lastId(SalesTable),
      paymentBefore: this.lastId(PaymentsTable),
      returnBefore: this.lastId(ReturnsTable),
    })
    return this.findRegister(id)!
  }

  /**
   * An empty table gives 0, which lies below the first id.
   */
  private lastId(table: typeof SalesTable | typeof PaymentsTable | typeof ReturnsTable): number {
    return this.db.get<{ id: number }>(sql`select ifnull(max(id), 0) as id from ${table}`)!.id
  }

  /** Money put into the drawer or taken out of it, other than for a sale. */
  addMovement(registerId: number, { category, amount, reason, reference, userId }: NewMovement): CashMovement {
    // Written as a negation so that NaN is refused too, along with zero and negative amounts. The
    // direction comes from the category, never from a sign.
    if (!(amount > 0)) throw new Refused('Montant invalide')
    if (this.findRegister(registerId)?.status !== 'open') throw new Refused(noOpenRegister)
    const id = this.db.insert(CashMovementsTable, {
      cashRegisterId: registerId,
      type: CashMovementCategory[category].isIn ? 'in' : 'out',
      category,
      amount,
      reason: trimmedOrNull(reason),
      reference: trimmedOrNull(reference),
      userId,
    })
    return this.db.select().from(CashMovementsTable).where(eq(CashMovementsTable.id, id)).get()!
  }

  /** What a closed session took by other means than cash stays on its report: the user's own says that it went back. */
  noteRefund(userId: number, method: string, amount: number): void {
    // Nothing is noted when the user has no open session, and the caller isn't told.
    const own = this.findOpenRegister(userId)
    if (own) this.db.insert(SessionRefundsTable, { registerId: own.id, method, amount })
  }

  movementsOf(registerId: number): CashMovement[] {
    const { cashRegisterId, createdAt, id } = CashMovementsTable
    const isOfSession = eq(cashRegisterId, registerId)
    // The id settles the order of movements with the same time.
    return this.db.select().from(CashMovementsTable).where(isOfSession).orderBy(asc(createdAt), asc(id)).all()
  }

  /** Fixes what was counted, and the figures of this moment, which the report holds. Gives the report as it is signed. */
  closeRegister(report: CashSessionReport, counted: number, notes: string | null): CashSessionReport {
    // The status and the expected cash come from the report that is passed in, not from the
    // database. So it must be built just before, or the closing would fix old figures.
    const { id, status } = report.register
    if (status !== 'open') throw new Refused(noOpenRegister)
    const now = new Date()
    const closing = {
      closedAt: now,
      closingAmount: counted,
      expectedAmount: report.expectedCash,
      difference: counted - report.expectedCash,
      ...cashSessionTotals(report),
      notes,
      status: 'closed' as const,
      updatedAt: now,
    }
    // One date serves for both fields. A count of 14,500 against 15,000 expected stores a
    // difference of -500: negative means that money is missing.
    this.db.update(CashRegistersTable, closing, eq(CashRegistersTable.id, id))
    queueRowUpdate(this.db, 'cash_registers', id, closingPayload)
    // The row is read again so that the signed report carries the closing amounts and the closed
    // status. The one passed in still describes an open session.
    const signed = { ...report, register: this.findRegister(id)! }
    this.keepReport(signed)
    return signed
  }

  /** What is cancelled or paid later changes nothing in it: its duplicate says what was signed. */
  private keepReport(signed: CashSessionReport): void {
    const registerId = signed.register.id
    // The encoded bytes become base64 so that they can be stored as text. buildSessionReport
    // undoes both steps in reverse order.
    const report = Buffer.from(encode(signed)).toString('base64')
    const closing = { lastPayment: this.lastId(PaymentsTable), report }
    const isOurs = eq(SessionLedgersTable.registerId, registerId)
    // The update finds nothing when the session was opened without a ledger row. One is then
    // inserted, without the ids from before the opening.
    if (!this.db.update(SessionLedgersTable, closing, isOurs)) {
      this.db.insert(SessionLedgersTable, { registerId, ...closing })
    }
  }

  /** After each sale of the session. */
  updateRunningTotals(registerId: number): void {
    // Writes the same columns as the closing does, but takes the sales from the kept sums, where
    // buildSessionReport reads every record of the session. Both ways have to give the same
    // figures.
    const sales = this.totals.read(this.findRegister(registerId)!)
    const totals = cashSessionTotals({ ...sales, ...salesFigures(sales, readPaymentMethods(this.db)) })
    this.db.update(CashRegistersTable, { ...totals, updatedAt: new Date() }, eq(CashRegistersTable.id, registerId))
  }

  /** The newest, open ones too. */
  recentSessions(): CashSessionListItem[] {
    return this.newestSessions().limit(30).all()
  }

  /** Of others: open since before today, or by somebody who has signed out, or can no longer sign in to close them. */
  abandonedSessions(userId: number): CashSessionListItem[] {
    const { id, isActive, deletedAt } = UsersTable
    const { status, openedAt, userId: seller } = CashRegistersTable
    // The null id comes from the left join when the account no longer exists. The other cases are
    // an account that is inactive or deleted, and a user who isn't among those signed in now.
    const isGone = or(isNull(id), eq(isActive, false), isNotNull(deletedAt), notInArray(seller, signedInUsers()))
    // Either reason is enough: a session opened yesterday is listed although its user is still
    // signed in, and one opened today is listed once they have signed out.
    return this.newestSessions()
      .where(and(eq(status, 'open'), ne(seller, userId), or(isGone, lt(openedAt, startOfDay(new Date())))))
      .all()
  }

  /** The user's own or, when they have none open, that of who sold the goods, or of a colleague. */
  drawerThatPays(userId: number, soldIn: number | null): CashSessionListItem | undefined {
    // The order of the query matters for the last choice: the first row is the session opened most
    // recently. With no open session at all, the result is undefined.
    const open = this.newestSessions().where(eq(CashRegistersTable.status, 'open')).all()
    const isOwn = ({ register }: CashSessionListItem) => register.userId === userId
    return open.find(isOwn) ?? open.find(({ register }) => register.id === soldIn) ?? open[0]
  }

  /**
   * The left join keeps sessions whose user is gone, with a null name. The query is dynamic so
   * that callers can still add a condition or a limit.
   */
  private newestSessions() {
    const { openedAt, id, userId } = CashRegistersTable
    return this.db
      .select({ register: CashRegistersTable, userName: UsersTable.name })
      .from(CashRegistersTable)
      .leftJoin(UsersTable, eq(UsersTable.id, userId))
      .orderBy(desc(openedAt), desc(id))
      .$dynamic()
  }

  openDrawers(): CashSessionReport[] {
    const open = this.db.select().from(CashRegistersTable).where(eq(CashRegistersTable.status, 'open')).all()
    return open.map(({ id }) => this.buildSessionReport(id))
  }

  /**
   * The stored report comes first, so that later changes to the records can't alter what was
   * signed. An open session has a ledger row without a report, or no row, and is computed.
   */
  buildSessionReport(registerId: number): CashSessionReport {
    const isOurs = eq(SessionLedgersTable.registerId, registerId)
    const signed = this.db.select().from(SessionLedgersTable).where(isOurs).get()?.report
    if (signed) return decode(Buffer.from(signed, 'base64')) as CashSessionReport
    const register = this.findRegister(registerId)
    if (!register) throw new Error(`There is no till session ${registerId}`)
    const records = { ...readSessionRecords(this.db, register), movements: this.movementsOf(registerId) }
    return { ...records, ...sessionFigures(records) }
  }
}

/**
 * Maps the report's figures to the columns of the session. Sharing it between the running totals
 * and the closing keeps the two from drifting apart.
 */
const cashSessionTotals = (sales: SessionSales & ReturnType<typeof salesFigures>) => ({
  totalSales: sales.salesTotal,
  totalCash: sales.cashSales,
  totalCard: sales.cardTotal,
  totalMobileMoney: sales.mobileMoneyTotal,
  totalCredit: sales.creditSold,
  transactionsCount: sales.salesCount,
})

/** As the server names them. */
const closingPayload = [
  'closed_at',
  'closing_amount',
  'expected_amount',
  'difference',
  'total_sales',
  'total_cash',
  'total_card',
  'total_mobile_money',
  'total_credit',
  'transactions_count',
  'status',
  'notes',
]
