/*
 * Shows the articles as a scrolling grid of cards, with a row height set by touch or pointer use
 * and as many columns as the width allows. The caller holds the ref to the scrolling element and
 * supplies what follows the last card.
 */
import { useIsTouch } from '../../settings/page/appearance'
import { cardColumns, cardGap, cardSize } from '../cardGrid'
import type { CatalogueView } from './CatalogueArea'
import { ProductGridTile } from './ProductGridTile'

/** Cards to touch, for what sells every day. */
export function ProductGrid({ articles, width, scroller, end }: CatalogueView) {
  const size = cardSize[useIsTouch() ? 'touch' : 'pointer']
  // Tiles are keyed by position, so when the list changes a mounted tile is handed another article
  // instead of being replaced.
  return (
    <div ref={scroller} className="h-full overflow-y-auto pb-3.5 [scrollbar-width:none]">
      <div
        className="grid"
        style={{
          gap: cardGap,
          gridAutoRows: size.height,
          gridTemplateColumns: `repeat(${cardColumns(width, size.width)}, 1fr)`,
        }}
      >
        {articles.map(({ bundle }, index) => (
          <ProductGridTile key={index} bundle={bundle} priceSize={size.price} />
        ))}
      </div>
      {end}
    </div>
  )
}
