import type { DiningArea, DiningOrder, DiningTable } from '../data/db/tables'

/** A table, and what is being eaten there. */
export interface DiningTableStatus {
  table: DiningTable
  area?: DiningArea
  order?: DiningOrder
  waiterName?: string
}

/** What the room shows: its tables in their order, and the open orders that stand at none, the oldest first. */
export interface DiningRoom {
  areas: DiningArea[]
  tables: DiningTableStatus[]
  counterOrders: DiningOrder[]
}

/** For whom a new order is. */
export type NewDiningOrder =
  | { orderType: 'dine_in'; tableId: number; covers: number }
  | { orderType: 'takeaway' | 'delivery'; customerName: string; customerPhone: string; address: string }
