/** The order that the cart belongs to, at a table, to take away or to deliver. */
export interface ActiveDiningOrder {
  id: number
  number: number
  label: string
  orderType: 'dine_in' | 'takeaway' | 'delivery'
  tableId: number | null
  covers: number
  waiterName: string | null
  /** To take away or to deliver: the customer's name, phone and address. */
  notes: string | null
  billRequested: boolean
}
