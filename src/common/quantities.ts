/** To the thousandth, the finest that the shop counts, shows and sends. */
export function roundTo3Decimals(quantity: number): number {
  return Number(quantity.toFixed(3))
}

/** Half of that: quantities no further apart are the same. */
export const quantityTolerance = 0.0005

/** Sums of thousandths leave a residue far behind the point, which would keep an empty lot alive. */
export function withoutDust(quantity: number): number {
  return Number(quantity.toFixed(6))
}

/** What a division leaves behind the point: no reason to open one more box. */
export const divisionDust = 0.000000001
