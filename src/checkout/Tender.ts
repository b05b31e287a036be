export interface PaymentInput {
  paymentMethodId: number
  amount: number
  reference: string | null
}

/** How a sale is paid, and what the customer was told. */
export interface Tender {
  /** As typed; the insurers' parts are worked out. */
  payments: PaymentInput[]
  shown: { total: number; insurerShare: number; paidByCreditNote?: number }
  /** The part of the change that is given as a voucher. */
  changeVoucher: number
  /** The reasons against a credit that somebody has read and accepted. */
  acceptedCredit?: string
  /** The till session that the page shows. */
  sessionId?: number
}
