import { eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { NarcoticSpansTable } from '../../data/db/ownTables'
import { StockMovementsTable } from '../../data/db/tables'

/** A medicine becomes a narcotic, or is none any more. A slip that is put right before anything has moved leaves nothing. */
export function noteNarcoticSpan(db: AppDatabase, productId: number, isNarcotic: boolean): void {
  const isOwn = eq(NarcoticSpansTable.productId, productId)
  const known = db.select().from(NarcoticSpansTable).where(isOwn).get()
  const last = db.get<{ id: number }>(sql`
    select coalesce(max(id), 0) as id from ${StockMovementsTable} where product_id = ${productId}`)!.id
  if (isNarcotic && !known) db.insert(NarcoticSpansTable, { productId, movementBefore: last })
  else if (isNarcotic) db.update(NarcoticSpansTable, { lastMovement: null, endedAt: null }, isOwn)
  else if (last <= (known?.movementBefore ?? 0)) db.delete(NarcoticSpansTable, isOwn)
  else {
    const end = { lastMovement: last, endedAt: new Date() }
    db.upsert(NarcoticSpansTable, { productId, ...end }, [NarcoticSpansTable.productId], end)
  }
}
