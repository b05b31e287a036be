import type { KnownOrder } from '../Reception'
import type { SupplierOrderWithItems } from '../SupplierOrderWithItems'

/** What the goods of a delivery were ordered with. */
export interface ReceivedOrder extends KnownOrder {
  reference: string
  supplierId: number
}

export function receivedOrder({ order, receptions }: SupplierOrderWithItems): ReceivedOrder {
  const { id, reference, supplierId } = order
  return { id, receptions: receptions.length, reference, supplierId }
}
