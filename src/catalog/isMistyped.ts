/** Rather a figure too many, or one too few, than another price or a larger need. */
export const unusualFactor = 5

/** Whether a price is so far from the one before that it was hardly meant. */
export function isMistyped(price: number, before: number): boolean {
  const [lower, higher] = price < before ? [price, before] : [before, price]
  return lower > 0 && higher >= unusualFactor * lower
}
