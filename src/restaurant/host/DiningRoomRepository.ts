/*
 * Gives the floor plan of the restaurant and lets rooms and tables be added, renamed and
 * withdrawn. Loading joins four readings in memory: active rooms, active tables, open orders and
 * the names of users. Deleting clears a flag rather than removing the row, and the readings filter
 * on that flag. Whether a table is still there or being served is asked of the repository of
 * orders, which works on the same database.
 */
import { and, asc, eq } from 'drizzle-orm'
import { userNames } from '../../auth/host/userNames'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type DiningArea, DiningAreasTable, type DiningTable, DiningTablesTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { DiningRoom } from '../DiningRoom'
import { DiningRepository } from './DiningRepository'

/** Rooms and tables. Deleted ones stay for the orders that they had. */
export class DiningRoomRepository {
  private readonly orders: DiningRepository

  constructor(private readonly db: AppDatabase) {
    this.orders = new DiningRepository(db)
  }

  load(): DiningRoom {
    const areas = this.activeAreas()
    const orders = this.orders.openOrders()
    const waiters = userNames(this.db)
    return {
      areas,
      tables: this.activeTables().map(table => {
        // Open orders come oldest first, so the last match is the one opened latest. A free table
        // has no match, and then no waiter either.
        const order = orders.findLast(({ tableId }) => tableId === table.id)
        // Searched among active rooms, so a table without a room gets undefined here.
        const area = areas.find(({ id }) => id === table.areaId)
        return { table, area, order, waiterName: waiters.get(order?.waiterId) }
      }),
      counterOrders: orders.filter(({ orderType }) => orderType !== 'dine_in'),
    }
  }

  private activeAreas(): DiningArea[] {
    const { isActive, sortOrder, id } = DiningAreasTable
    return this.db.select().from(DiningAreasTable).where(eq(isActive, true)).orderBy(asc(sortOrder), asc(id)).all()
  }

  private activeTables(): DiningTable[] {
    const { isActive, sortOrder, id } = DiningTablesTable
    return this.db.select().from(DiningTablesTable).where(eq(isActive, true)).orderBy(asc(sortOrder), asc(id)).all()
  }

  /** Without an id, new tables: one for each name. */
  saveTables(names: string[], { seats, areaId }: { seats: number; areaId: number | null }, id?: number): void {
    // Cut to a whole number first, then held between 1 and 99: 4.7 gives 4, 0 gives 1 and 150
    // gives 99.
    const values = { seats: Math.min(99, Math.max(1, Math.trunc(seats))), areaId }
    for (const text of names) {
      const name = text.trim()
      if (!name) throw new Refused('Nom de table vide')
      if (id === undefined) {
        // Counted anew for each name, so several names saved together keep their order: after two
        // active tables they get 3, 4 and so on. Equal positions are settled by id.
        this.db.insert(DiningTablesTable, { name, ...values, sortOrder: this.activeTables().length + 1 })
      } else {
        // The update below matches on the id alone and would rename a deleted table as well.
        this.orders.refuseDeletedTable(id)
        this.db.update(DiningTablesTable, { name, ...values }, eq(DiningTablesTable.id, id))
      }
    }
  }

  deleteTable(id: number): void {
    if (this.orders.openOrderOfTable(id)) throw new Refused('Une commande est en cours sur cette table.')
    this.db.update(DiningTablesTable, { isActive: false }, eq(DiningTablesTable.id, id))
  }

  /** Without an id a new room. */
  saveArea(text: string, id?: number): void {
    const name = text.trim()
    if (!name) throw new Refused('Nom de salle vide')
    if (id === undefined) {
      this.db.insert(DiningAreasTable, { name, sortOrder: this.activeAreas().length })
      return
    }
    const isThere = and(eq(DiningAreasTable.id, id), eq(DiningAreasTable.isActive, true))
    // The condition takes in the active flag, so a deleted room changes no row, and that count of
    // zero becomes the refusal.
    if (this.db.update(DiningAreasTable, { name }, isThere) === 0) throw new Refused("Cette salle n'existe plus.")
  }

  /** Its tables stay, without a room. */
  deleteArea(id: number): void {
    // Unlinks deleted tables too, so none keeps the id of a withdrawn room.
    this.db.update(DiningTablesTable, { areaId: null }, eq(DiningTablesTable.areaId, id))
    this.db.update(DiningAreasTable, { isActive: false }, eq(DiningAreasTable.id, id))
  }
}
