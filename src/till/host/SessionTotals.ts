import { max } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type CashRegister, SalesTable } from '../../data/db/tables'
import type { SessionSales } from '../CashSessionReport'
import { readSessionSales } from './readSessionRecords'

interface Counted {
  sales: SessionSales
  lastSaleId: number
}

/**
 * What each session has sold so far. The customer waits while it is read, and a till may stay open for a year: so only
 * the sales since the last reading are added, until an older one changes and all are summed anew.
 */
export class SessionTotals {
  private readonly counted = new Map<number, Counted>()

  constructor(private readonly db: AppDatabase) {
    db.onCommit(changes => this.forget(changes.get('sales') ?? []))
  }

  read(register: CashRegister): SessionSales {
    const before = this.counted.get(register.id)
    const added = readSessionSales(this.db, register, before?.lastSaleId)
    const sales = before ? sumOf(before.sales, added) : added
    const lastSaleId = this.lastSaleId()
    // Nothing is counted that is undone, nor on top of what has changed in the same transaction.
    this.db.afterCommit(() => {
      if (this.counted.get(register.id) === before) this.counted.set(register.id, { sales, lastSaleId })
    })
    return sales
  }

  private forget(changedSales: number[]): void {
    for (const [registerId, { lastSaleId }] of this.counted)
      if (changedSales.some(id => id <= lastSaleId)) this.counted.delete(registerId)
  }

  private lastSaleId(): number {
    return (
      this.db
        .select({ id: max(SalesTable.id) })
        .from(SalesTable)
        .get()?.id ?? 0
    )
  }
}

function sumOf(one: SessionSales, other: SessionSales): SessionSales {
  const paymentsByMethodId = new Map(one.paymentsByMethodId)
  for (const [id, amount] of other.paymentsByMethodId)
    paymentsByMethodId.set(id, (paymentsByMethodId.get(id) ?? 0) + amount)
  return {
    salesCount: one.salesCount + other.salesCount,
    salesTotal: one.salesTotal + other.salesTotal,
    discountTotal: one.discountTotal + other.discountTotal,
    paymentsByMethodId,
    changeGiven: one.changeGiven + other.changeGiven,
    voucherChange: one.voucherChange + other.voucherChange,
  }
}
