/** How a sale is insured. */
export interface CoverageOptions {
  /** By patient contract, the number written on the insurer's voucher. */
  vouchers: Map<number, string | null>
  /** Products that the insurer doesn't cover this time. */
  excluded: Set<number>
}
