/**
 * Draws a three by three grid of coloured squares, filled row by row from this list. Measures are
 * shares of `size`: at 100, the padding is 14, the gap 6 and the outer radius 22.
 */
const cells = ['#2f9a70', '#fff', '#2f9a70', '#fff', '#7be3b5', '#fff', '#2f9a70', '#fff', '#2f9a70']

/** The mark of the application. */
export function BrandMark({ size, glow }: { size: number; glow?: boolean }) {
  return (
    <div
      role="img"
      aria-label="Korvalo"
      className="grid shrink-0 grid-cols-3 bg-[#00794c]"
      style={{
        width: size,
        height: size,
        padding: 0.14 * size,
        gap: 0.06 * size,
        borderRadius: 0.22 * size,
        boxShadow: glow ? `0 ${0.1 * size}px ${0.2 * size}px #00794c59` : undefined,
      }}
    >
      {cells.map((color, index) => (
        <div key={index} style={{ background: color, borderRadius: 0.03 * size }} />
      ))}
    </div>
  )
}
