/** A part of the change that the customer claims with a telephone. */
export interface IssuedVoucher {
  amount: number
  /** Where it is claimed: what its code says. */
  link: string
  expiresAt: Date
}
