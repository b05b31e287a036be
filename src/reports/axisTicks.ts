/** Round amounts for an axis, about four of them: whole francs, and none at its very top. */
export function axisTicks([lowest, highest]: [number, number]): number[] {
  const rough = Math.max(1, (highest - lowest) / 4)
  const power = 10 ** Math.floor(Math.log10(rough))
  const step = [1, 2, 5, 10].map(factor => factor * power).find(step => step >= rough)!
  const first = Math.ceil(lowest / step)
  return Array.from({ length: 6 }, (_, index) => (first + index) * step).filter(tick => tick < highest)
}
