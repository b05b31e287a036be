/** What the paper ticket of a sale shows. */
export interface ReceiptData {
  number: string
  date: Date
  customerName?: string
  customerPhone?: string
  cashierName?: string
  lines: ReceiptLine[]
  /** Before discount and tax. */
  subtotal: number
  discount: number
  /** 0 when an amount was taken off. */
  discountPercent: number
  promotionName?: string
  promotionDiscount: number
  tax: number
  total: number
  /** By the customer and the insurers. */
  paid: number
  /** The part of it that a credit note of the customer has paid. */
  creditNote?: number
  /** In cash and as a voucher. */
  change: number
  due: number
  /** For goods that came back: off the debt, and what the customer had for them. */
  takenBack?: number
  refunded?: number
  /** How the customer has paid: "Especes". */
  paymentLabel: string
  note?: string
  isDuplicate: boolean
  /** Nobody owes or has paid anything for the sale any more. */
  isCancelled?: boolean
  /** Where the customer claims the part of the change that was given as a voucher. */
  voucherLink?: string
  voucherAmount?: number
  voucherExpiry?: Date
  insurerParts: { name: string; amount: number }[]
}

export interface ReceiptLine {
  name: string
  quantity: number
  total: number
  /** The sale unit, such as "Boite". */
  unitLabel?: string
}
