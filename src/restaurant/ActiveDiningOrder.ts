import type { KeptCart } from '../cart/mergeCarts'
import type { DiningOrder, DiningTable } from '../data/db/tables'

/** The order that the cart belongs to, at a table, to take away or to deliver. */
export interface ActiveDiningOrder {
  id: number
  number: number
  label: string
  orderType: DiningOrder['orderType']
  tableId: number | null
  covers: number
  waiterName: string | null
  /** Who has it in their cart. */
  userId?: number
  /** To take away or to deliver: the customer's name, phone and address. */
  notes: string | null
  billRequested: boolean
  /** As the host has it: whatever else the cart holds is still to be saved. */
  kept: KeptCart
  /** The last save of it, by whichever cart; 0 before the first. */
  lastSave: number
}

/** Whatever is neither taken away nor delivered is eaten here. */
export function diningOrderLabel({ orderType, number }: DiningOrder, table?: DiningTable | null): string {
  if (orderType === 'takeaway') return `À emporter n° ${number}`
  if (orderType === 'delivery') return `Livraison n° ${number}`
  return table ? `Table ${table.name}` : `Commande n° ${number}`
}
