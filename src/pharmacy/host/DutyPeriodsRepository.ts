import { and, asc, desc, eq, gt, isNull, lt, lte, ne, or, type SQL, sql } from 'drizzle-orm'
import { showsCosts } from '../../auth/host/demandRight'
import { CatalogueReader } from '../../catalog/host/CatalogueReader'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { dutyFeeSku } from '../../catalog/houseArticles'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { formatDateTime } from '../../common/format'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { queueRowInsert } from '../../data/db/syncQueue'
import {
  type DutyPeriod,
  DutyPeriodsTable,
  type Product,
  RolesTable,
  SaleItemsTable,
  SalesTable,
  UsersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { SettingsRepository } from '../../settings/host/SettingsRepository'

export type DutyPeriodDraft = Pick<DutyPeriod, 'startsAt' | 'endsAt' | 'kind' | 'userId'> & { notes: string }

/** What a period has brought in so far. */
export interface DutyStats {
  salesCount: number
  salesTotal: number
  feeTotal: number
}

export interface DutyPeriodEntry {
  period: DutyPeriod
  responsibleName: string | null
  /** None before it has begun. */
  stats: DutyStats | null
}

const longestPeriod = 8 * 24 * 3600 * 1000
const mostListed = 100

/** The turns in which the pharmacy stays open for its neighbours, and the fee that each sale then carries. */
export class DutyPeriodsRepository {
  private readonly settings: SettingsRepository
  private readonly products: ProductRepository
  private readonly catalogue: CatalogueReader

  constructor(private readonly db: AppDatabase) {
    this.settings = new SettingsRepository(db)
    this.products = new ProductRepository(db)
    this.catalogue = new CatalogueReader(db)
  }

  /** A new period without an id. */
  save({ notes, ...draft }: DutyPeriodDraft, id = 0): void {
    const { startsAt, endsAt } = draft
    if (endsAt <= startsAt) throw new Refused('La fin doit être après le début.')
    if (endsAt.getTime() - startsAt.getTime() > longestPeriod) throw new Refused('Une garde dure au plus 8 jours.')
    const isOverlapping = and(lt(DutyPeriodsTable.startsAt, endsAt), gt(DutyPeriodsTable.endsAt, startsAt))
    const other = this.first(and(isOverlapping, ne(DutyPeriodsTable.id, id)))
    if (other) {
      const [from, to] = [other.startsAt, other.endsAt].map(formatDateTime)
      throw new Refused(`Une garde est déjà prévue du ${from} au ${to}.`)
    }
    const period = { ...draft, notes: trimmedOrNull(notes) }
    if (!id) this.db.insert(DutyPeriodsTable, period)
    else if (!this.db.update(DutyPeriodsTable, period, eq(DutyPeriodsTable.id, id))) {
      throw new Refused("Cette garde n'existe plus.")
    }
  }

  delete(id: number): void {
    this.db.delete(DutyPeriodsTable, eq(DutyPeriodsTable.id, id))
  }

  /** Whoever can be in charge: all who work here, but for roles that the shop made up itself. */
  possibleResponsibles(): { id: number; name: string }[] {
    const { id, name, isActive, deletedAt, roleId } = UsersTable
    return this.db
      .select({ id, name })
      .from(UsersTable)
      .leftJoin(RolesTable, eq(RolesTable.id, roleId))
      .where(and(eq(isActive, true), isNull(deletedAt), or(isNull(RolesTable.id), eq(RolesTable.isSystem, true))))
      .orderBy(asc(name))
      .all()
  }

  /** The period open at that moment. Its end is the first moment after it. */
  activeAt(moment = new Date()): DutyPeriod | undefined {
    return this.first(and(lte(DutyPeriodsTable.startsAt, moment), gt(DutyPeriodsTable.endsAt, moment)))
  }

  nextAfter(moment: Date): DutyPeriod | undefined {
    return this.first(gt(DutyPeriodsTable.startsAt, moment))
  }

  private first(condition: SQL | undefined): DutyPeriod | undefined {
    return this.db
      .select()
      .from(DutyPeriodsTable)
      .where(condition)
      .orderBy(asc(DutyPeriodsTable.startsAt))
      .limit(1)
      .get()
  }

  /** Those that are over, newest first; or the open one and those to come, soonest first. */
  periods(past: boolean): DutyPeriodEntry[] {
    const now = new Date()
    const { startsAt, endsAt, userId } = DutyPeriodsTable
    return this.db
      .select({ period: DutyPeriodsTable, responsibleName: UsersTable.name })
      .from(DutyPeriodsTable)
      .leftJoin(UsersTable, eq(UsersTable.id, userId))
      .where(past ? lte(endsAt, now) : gt(endsAt, now))
      .orderBy(past ? desc(startsAt) : asc(startsAt))
      .limit(mostListed)
      .all()
      .map(entry => ({ ...entry, stats: entry.period.startsAt <= now ? this.stats(entry.period) : null }))
  }

  stats({ startsAt, endsAt }: Pick<DutyPeriod, 'startsAt' | 'endsAt'>): DutyStats {
    const { createdAt, status } = SalesTable
    const isSold = and(eq(status, 'completed'), sql`${createdAt} >= ${startsAt}`, lt(createdAt, endsAt))
    const fee = this.feeProduct()
    return this.db.get<DutyStats>(sql`
      select count(*) as salesCount, total(${SalesTable.total}) as salesTotal, total((
        select sum(${SaleItemsTable.total}) from ${SaleItemsTable}
        where ${SaleItemsTable.saleId} = ${SalesTable.id} and ${SaleItemsTable.productId} = ${fee?.id ?? 0}
      )) as feeTotal
      from ${SalesTable} where ${isSold}`)!
  }

  /** What a sale adds to its first article, if it is made now. */
  feeArticle(): ProductBundle | undefined {
    if (this.fee() <= 0 || !this.activeAt()) return undefined
    const product = this.feeProduct()
    return product?.isActive ? this.catalogue.loadProductBundle(product.id, showsCosts()) : undefined
  }

  /** By its SKU, which is its own even when somebody has deleted it. */
  feeProduct(): Product | undefined {
    return this.products.findBySku(dutyFeeSku)
  }

  /** For each sale; 0 when there is none. */
  fee(): number {
    return Number(this.settings.get('duty_fee')) || 0
  }

  setFee(amount: number): void {
    if (!(amount >= 0)) throw new Refused('Montant invalide.')
    // As the tills before this one write it: 500.0
    this.settings.set('duty_fee', Number.isInteger(amount) ? amount.toFixed(1) : String(amount), {
      group: 'pharmacy',
    })
    const known = this.feeProduct()
    if (!known && amount === 0) return
    const id = known?.id ?? this.createFeeProduct()
    this.products.updateProduct(id, { isActive: amount > 0, deletedAt: null })
    if (known?.deletedAt) queueRowInsert(this.db, 'products', id)
    if (amount > 0) this.products.setPrice(id, 1, amount)
  }

  private createFeeProduct(): number {
    return this.products.insertProduct({
      name: 'Honoraire de garde',
      sku: dutyFeeSku,
      trackStock: false,
      lowStockThreshold: 0,
    })
  }
}
