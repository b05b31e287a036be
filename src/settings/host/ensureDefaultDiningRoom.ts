import type { AppDatabase } from '../../data/db/AppDatabase'
import { DiningAreasTable, DiningTablesTable } from '../../data/db/tables'

/** A first room with eight tables, unless the shop has a room already, be it out of use. */
export function ensureDefaultDiningRoom(db: AppDatabase): void {
  if (db.select().from(DiningAreasTable).limit(1).get()) return
  const areaId = db.insert(DiningAreasTable, { name: 'Salle' })
  for (let number = 1; number <= 8; number++) {
    const seats = number <= 2 ? 2 : 4
    db.insert(DiningTablesTable, { areaId, name: String(number), seats, sortOrder: number })
  }
}
