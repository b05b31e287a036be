/** What one unit costs of a box that holds `factor` of them, to the hundredth. */
export function unitShare(amount: number, factor: number): number {
  return Number((amount / factor).toFixed(2))
}
