/*
 * Turns the state of the shop into the alerts of the dashboard. Each private generator puts its
 * question to the database, through a repository or a query of its own, and yields nothing when
 * there is nothing to report. All judge against the one `now` given at construction, while the
 * overdue credit arrives as a figure the caller has already computed. No user is considered here:
 * DashboardCalls later drops the alerts a user may not see.
 */
import { and, desc, eq, lt, notInArray, sql } from 'drizzle-orm'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { ProductReviewService } from '../../catalog/host/ProductReviewService'
import { amountTolerance } from '../../common/amounts'
import { startOfDay } from '../../common/days'
import { formatDate, formatDateTime, formatMoney, plural } from '../../common/format'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  CashRegistersTable,
  InsurerBillsTable,
  InsurerPaymentsTable,
  QuotesTable,
  RepairsTable,
  SaleCoveragesTable,
  SupplierOrdersTable,
  SuppliersTable,
  UsersTable,
} from '../../data/db/tables'
import { DutyKind, dutyKindFromName } from '../../pharmacy/DutyKind'
import { DutyPeriodsRepository } from '../../pharmacy/host/DutyPeriodsRepository'
import { NarcoticsRegister } from '../../pharmacy/host/NarcoticsRegister'
import { SuppliersRepository } from '../../purchasing/host/SuppliersRepository'
import { alertLabel, isOverdue } from '../../purchasing/SupplierOrderWithItems'
import { isRepairLate } from '../../repairs/RepairJob'
import { isToCollect } from '../../repairs/RepairStatus'
import { LotService } from '../../stock/host/LotService'
import { MissingRequestRepository } from '../../stock/host/MissingRequestRepository'
import { awaitsNotice, displayName, isWaiting } from '../../stock/MissingRequestView'
import type { DashboardAlert } from '../DashboardAlert'

export interface OverdueCredit {
  amount: number
  /**
   * Distinct customers. A credit without a customer raises `amount` but not this count, which can
   * therefore be 0 beside a positive amount.
   */
  customers: number
}

const hour = 3600 * 1000
/**
 * Late orders are looked for only among this many of the newest.
 */
const mostOrders = 200

/** What needs somebody's attention, in the whole shop. */
export class DashboardAlerts {
  private readonly products: ProductRepository

  constructor(
    private readonly db: AppDatabase,
    private readonly now: Date,
  ) {
    this.products = new ProductRepository(db)
  }

  /**
   * The order here is the order of the result, and DashboardService.test.ts pins it. Spreading
   * runs each generator to its end, so all queries are done when this returns.
   */
  list(credit: OverdueCredit): DashboardAlert[] {
    return [
      ...this.lots(),
      ...this.credit(credit),
      ...this.lowStock(),
      ...this.oldSession(),
      ...this.supplierDebt(),
      ...this.acceptedQuotes(),
      ...this.repairs(),
      ...this.narcotics(),
      ...this.reviews(),
      ...this.missingArticles(),
      ...this.lateOrders(),
      ...this.overdueBills(),
      ...this.duty(),
    ]
  }

  private *lots(): Generator<DashboardAlert> {
    // An urgency may be absent from the map; undefined and 0 both mean no alert below. In the
    // test, lots dated a day ago, now, in 7 and in 8 days give 1 expired and 2 expiring.
    const counts = new Map(
      new LotService(this.db).expiringTotals(this.now).map(({ urgency, count }) => [urgency, count]),
    )
    const [expired, expiring] = [counts.get('expired'), counts.get('thisWeek')]
    const route = '/products/expiry'
    if (expired) {
      const title = `${expired} lot(s) périmé(s) en stock`
      yield { kind: 'expired', level: 'danger', title, detail: 'À retirer de la vente', route }
    }
    if (expiring) {
      const title = `${expiring} lot(s) périment sous 7 jours`
      yield { kind: 'expiring', level: 'warning', title, detail: 'À vendre en priorité', route }
    }
  }

  private *credit({ amount, customers }: OverdueCredit): Generator<DashboardAlert> {
    if (amount <= 0) return
    const title = `${formatMoney(amount)} de crédits échus`
    yield { kind: 'credit', level: 'danger', title, detail: `${customers} client(s) à relancer`, route: '/credits' }
  }

  private *lowStock(): Generator<DashboardAlert> {
    const first = this.products.lowStockProducts(mostNamed)
    if (!first[0]) return
    // The total is read from the first row, because the list was asked for with the limit
    // `mostNamed` and its length would not do.
    const title = `${first[0].count} article(s) en stock bas`
    const detail = firstOf(first.map(({ name }) => name))
    yield { kind: 'stock', level: 'warning', title, detail, route: '/products' }
  }

  private *oldSession(): Generator<DashboardAlert> {
    const { status, openedAt, userId } = CashRegistersTable
    // Only the oldest session is announced, even if several date from before today. The left join
    // keeps a session whose user has no row; the missing name is then dropped from the detail.
    const oldest = this.db
      .select({ openedAt, userName: UsersTable.name })
      .from(CashRegistersTable)
      .leftJoin(UsersTable, eq(UsersTable.id, userId))
      .where(and(eq(status, 'open'), lt(openedAt, startOfDay(this.now))))
      .orderBy(openedAt)
      .get()
    if (!oldest) return
    const title = `Caisse ouverte depuis le ${formatDate(oldest.openedAt)}`
    const detail = [oldest.userName, 'Faites la clôture et le rapport Z'].filter(Boolean).join(' · ')
    yield { kind: 'register', level: 'warning', title, detail, route: '/cash-register' }
  }

  private *supplierDebt(): Generator<DashboardAlert> {
    const debt = new SuppliersRepository(this.db).totalSupplierDebt()
    // A debt up to the tolerance counts as settled; 0.51 is above it and shows as 1 FCFA in the
    // test.
    if (debt <= amountTolerance) return
    const title = `${formatMoney(debt)} dus aux fournisseurs`
    yield { kind: 'suppliers', level: 'info', title, route: '/purchases?tab=suppliers' }
  }

  private *acceptedQuotes(): Generator<DashboardAlert> {
    const isAccepted = eq(QuotesTable.status, 'accepted')
    const { count } = this.db.get<{ count: number }>(sql`
      select count(*) as count from ${QuotesTable} where ${isAccepted}`)!
    if (count === 0) return
    const title = `${count} devis accepté(s) à facturer`
    yield { kind: 'quotes', level: 'info', title, detail: 'À transformer en vente', route: '/quotes' }
  }

  private *repairs(): Generator<DashboardAlert> {
    const { reference, status, promisedAt, readyAt, id } = RepairsTable
    const open = this.db
      .select({ reference, status, promisedAt, readyAt })
      .from(RepairsTable)
      .where(notInArray(status, ['delivered', 'returned']))
      .orderBy(id)
      .all()
    const late = open.filter(repair => isRepairLate({ repair }, this.now))
    const done = open.filter(({ status }) => isToCollect(status))
    const weekAgo = this.now.getTime() - 7 * 24 * hour
    // A repair without a ready date still counts as one to collect, but not as forgotten. The
    // comparison is strict: ready exactly 7 × 24 hours ago is not yet forgotten, one second more
    // is.
    const forgotten = done.filter(({ readyAt }) => readyAt !== null && readyAt.getTime() < weekAgo).length
    const route = '/repairs'
    if (late.length > 0) {
      const title = `${late.length} réparation(s) en retard`
      const detail = firstOf(late.map(({ reference }) => reference))
      yield { kind: 'repairs_late', level: 'warning', title, detail, route }
    }
    if (done.length > 0) {
      yield {
        kind: 'repairs_collect',
        level: forgotten > 0 ? 'warning' : 'info',
        title: `${done.length} appareil(s) à rendre aux clients`,
        detail: forgotten > 0 ? `${forgotten} prêt(s) depuis plus d'une semaine : relancez` : 'Prêts ou irréparables',
        route,
      }
    }
  }

  private *narcotics(): Generator<DashboardAlert> {
    const names = new NarcoticsRegister(this.db).unbalancedProducts()
    if (names.length === 0) return
    const title = 'Registre des stupéfiants : écart'
    // All names are joined here, without the cut of `firstOf`.
    yield { kind: 'narcotics', level: 'danger', title, detail: names.join(', '), route: '/narcotics' }
  }

  private *reviews(): Generator<DashboardAlert> {
    const count = new ProductReviewService(this.db).pendingReviewCount()
    if (count === 0) return
    const title = `${count} produit${plural(count)} à vérifier`
    const detail = `Importé${plural(count)} sans liste : à indiquer avant la vente`
    yield { kind: 'reviews', level: 'warning', title, detail, route: '/products/review' }
  }

  private *missingArticles(): Generator<DashboardAlert> {
    const requests = new MissingRequestRepository(this.db, this.products).list()
    // A request can fall in neither list: the ordered one in the test raises no alert.
    const [arrived, waiting] = [requests.filter(awaitsNotice), requests.filter(isWaiting)]
    if (arrived.length > 0) {
      const s = plural(arrived.length)
      const title = `${arrived.length} manquant${s} arrivé${s}`
      const detail = `Prévenez : ${firstOf(arrived.map(displayName))}`
      yield { kind: 'missing_arrived', level: 'info', title, detail, route: '/missing' }
    }
    if (waiting.length > 0) {
      const title = `${waiting.length} manquant${plural(waiting.length)} à commander`
      const detail = firstOf(waiting.map(({ request }) => request.label))
      yield { kind: 'missing_open', level: 'info', title, detail, route: '/missing' }
    }
  }

  private *lateOrders(): Generator<DashboardAlert> {
    const { id, supplierId } = SupplierOrdersTable
    // The limit applies in the database, before isOverdue judges the rows in JavaScript. In the
    // test an order expected 24 hours ago is late, one expected earlier the same day is not.
    const late = this.db
      .select({ order: SupplierOrdersTable, supplier: SuppliersTable })
      .from(SupplierOrdersTable)
      .leftJoin(SuppliersTable, eq(SuppliersTable.id, supplierId))
      .orderBy(desc(id))
      .limit(mostOrders)
      .all()
      .filter(listed => isOverdue(listed, this.now))
    if (late.length === 0) return
    const title = `${late.length} commande${plural(late.length)} en retard`
    const detail = firstOf(late.map(alertLabel))
    yield { kind: 'orders_late', level: 'warning', title, detail, route: '/purchases?tab=orders' }
  }

  private *overdueBills(): Generator<DashboardAlert> {
    const { id, status, dueDate } = InsurerBillsTable
    // A bill without a due date drops out as well, since a comparison with null is not true in
    // SQL.
    const isSent = sql`${status} <> 'draft' and ${dueDate} < ${this.now}`
    // What remains is the covered amounts less their returned and rejected parts, minus the
    // payments: 900 - 100 - 50 - 0 = 750. `total` gives 0 where `sum` would give null, so a bill
    // without payments keeps its remainder, and one without coverages comes to 0 and is left out.
    // The outer aggregate has no grouping, so it returns a row even when no bill qualifies.
    const { count, remaining } = this.db.get<{ count: number; remaining: number }>(sql`
      select count(*) as count, total(remaining) as remaining from (
        select
          (select total(amount - returned_amount - rejected_amount) from ${SaleCoveragesTable}
            where ${eq(SaleCoveragesTable.billId, id)})
          - (select total(amount) from ${InsurerPaymentsTable} where ${eq(InsurerPaymentsTable.billId, id)}) as remaining
        from ${InsurerBillsTable} where ${isSent}
      ) where remaining > ${amountTolerance}`)!
    if (count === 0) return
    const title = `${formatMoney(remaining)} d'assurances échus`
    const detail = `${count} bordereau${count > 1 ? 'x' : ''} à relancer`
    yield { kind: 'bills_overdue', level: 'warning', title, detail, route: '/insurance' }
  }

  private *duty(): Generator<DashboardAlert> {
    const periods = new DutyPeriodsRepository(this.db)
    const active = periods.activeAt(this.now)
    // The next period is looked up only while none is running, so at most one duty alert appears.
    const next = active ? undefined : periods.nextAfter(this.now)
    const alert = { kind: 'duty', level: 'info', route: '/duty' } as const
    if (active) {
      const title = `De garde jusqu'au ${formatDateTime(active.endsAt)}`
      yield { ...alert, title, detail: DutyKind[dutyKindFromName(active.kind)] }
    } else if (next && next.startsAt.getTime() - this.now.getTime() <= 48 * hour) {
      // Announced from 48 hours ahead, that limit included.
      const title = `Garde le ${formatDateTime(next.startsAt)}`
      yield { ...alert, title, detail: DutyKind[dutyKindFromName(next.kind)] }
    }
  }
}

/**
 * Declared after the class that uses it, which works because the methods run only once the module
 * has loaded.
 */
const mostNamed = 3

/**
 * Of four texts the first three are shown, with no sign of the fourth; the titles carry the full
 * count.
 */
const firstOf = (texts: string[]) => texts.slice(0, mostNamed).join(', ')
