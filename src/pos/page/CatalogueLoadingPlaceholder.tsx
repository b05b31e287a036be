/*
 * Draws twelve blank cards in the grid's own columns and gaps, with a shimmer passing over them,
 * and announces itself as loading.
 */
import { cardColumns, cardGap, cardSize } from '../cardGrid'

/** Keeps the shape of the page while the first articles are being read. */
export function CatalogueLoadingPlaceholder({ width }: { width: number }) {
  // The height is fixed by the pointer card size. The 48 taken off the width below is the grid's
  // left and right padding, 24 each.
  const { width: mostWide, height } = cardSize.pointer
  return (
    <div
      role="status"
      aria-label="Chargement"
      className="grid h-full animate-shimmer overflow-hidden px-6 pt-1 pb-6 [mask-image:linear-gradient(100deg,#000_40%,#0006_50%,#000_60%)] [mask-size:300%_100%]"
      style={{ gap: cardGap, gridTemplateColumns: `repeat(${cardColumns(width - 48, mostWide)}, 1fr)` }}
    >
      {Array.from({ length: 12 }, (_, index) => (
        <div key={index} className="rounded-card bg-surface" style={{ height }} />
      ))}
    </div>
  )
}
