/** What is likely to be given as a voucher of this change: what can't be given in notes, or all of it. */
export function changeVoucherOptions(change: number, voucherMax: number): number[] {
  const coins = change % 500
  const options = coins > 0 && coins < change && coins <= voucherMax ? [coins] : []
  if (change > 0 && change <= voucherMax) options.push(change)
  const below1000 = change % 1000
  if (options.length === 0 && below1000 > 0 && below1000 <= voucherMax) options.push(below1000)
  return options
}
