import { and, desc, eq, gte, lte, type SQL, sql } from 'drizzle-orm'
import { readableSeller, showsCosts } from '../../auth/host/demandRight'
import { lastSecondOf, startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CustomersTable, type Prescription, type Sale, type SaleItemBatch, SalesTable } from '../../data/db/tables'
import { PrescriptionsRepository } from '../../pharmacy/host/PrescriptionsRepository'
import { LotService } from '../../stock/host/LotService'
import { type SalesFilter, salesPeriodRange } from '../SalesFilter'
import { type SaleDetails, SaleRepository } from './SaleRepository'

export type ListedSale = Pick<Sale, 'id' | 'reference' | 'createdAt' | 'total' | 'status' | 'paymentStatus'> & {
  customerName: string | null
}

/** The sales of one day of the period. */
export interface SaleDayGroup {
  day: Date
  count: number
  total: number
}

/** A sale with what it has led to. */
export interface SoldSale extends SaleDetails {
  lots: SaleItemBatch[]
  prescription?: Prescription
}

/** The recorded sales, as they are looked up. Whoever may not see everybody's lists their own. */
export class SalesHistory {
  private readonly sales: SaleRepository
  private readonly lots: LotService
  private readonly prescriptions: PrescriptionsRepository

  constructor(private readonly db: AppDatabase) {
    this.sales = new SaleRepository(db)
    this.lots = new LotService(db)
    this.prescriptions = new PrescriptionsRepository(db)
  }

  /** So many from this place on, newest first. */
  salesInRange(filter: SalesFilter, from: number, count: number): ListedSale[] {
    const { id, reference, createdAt, total, status, paymentStatus } = SalesTable
    return this.db
      .select({ id, reference, createdAt, total, status, paymentStatus, customerName: CustomersTable.name })
      .from(SalesTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, SalesTable.customerId))
      .where(isListed(salesPeriodRange(filter), filter.userId))
      .orderBy(desc(createdAt), desc(id))
      .limit(count)
      .offset(from)
      .all()
  }

  /** Newest day first. */
  salesDays({ userId, ...filter }: SalesFilter): SaleDayGroup[] {
    const { from, to } = salesPeriodRange(filter)
    const days: SaleDayGroup[] = []
    // To have SQLite tell the local day of each sale would take ten times as long.
    for (let day = startOfDay(to); day >= startOfDay(from); day = startOfDay(day, -1)) {
      const lastSecond: Date = lastSecondOf(day)
      const range = { from: day, to: lastSecond < to ? lastSecond : to }
      const sales = this.db.get<Omit<SaleDayGroup, 'day'>>(sql`
        select count(*) as count, total(${SalesTable.total}) as total from ${SalesTable}
        where ${isListed(range, userId)}`)
      if (sales!.count > 0) days.push({ day, ...sales! })
    }
    return days
  }

  /** Anybody's: credits, bills and prescriptions lead to it. */
  find(id: number): SoldSale | undefined {
    const details = this.sales.findSale(id)
    return (
      details && {
        ...withoutCosts(details),
        lots: this.lots.lotsOfSale(id),
        prescription: this.prescriptions.latestForSale(id),
      }
    )
  }
}

/** For the page of whoever may not see what the goods have cost. */
export const withoutCosts = (details: SaleDetails): SaleDetails =>
  showsCosts() ? details : { ...details, items: details.items.map(item => ({ ...item, costPrice: 0 })) }

function isListed({ from, to }: { from: Date; to: Date }, chosenUserId?: number): SQL | undefined {
  const userId = readableSeller() ?? chosenUserId
  const { createdAt, status, userId: seller } = SalesTable
  const isOfSeller = userId === undefined ? undefined : eq(seller, userId)
  return and(eq(status, 'completed'), gte(createdAt, from), lte(createdAt, to), isOfSeller)
}
