import { useVirtualizer } from '@tanstack/react-virtual'
import type { RefObject } from 'react'
import type { ListedProduct } from '../../catalog/sellingList'
import { isTouchLayout } from '../../settings/appearance'
import { useUiPrefs } from '../../settings/page/appearance'
import { cardColumns, cardGap, cardSize } from '../cardGrid'
import { ProductGridTile } from './ProductGridTile'

/** What the list and the cards take alike. */
export interface CatalogueView {
  articles: ListedProduct[]
  width: number
  scroller: RefObject<HTMLDivElement | null>
}

export function ProductGrid({ articles, width, scroller }: CatalogueView) {
  const size = cardSize[isTouchLayout(useUiPrefs().touchMode) ? 'touch' : 'pointer']
  const columns = cardColumns(width, size.width)
  const rows = useVirtualizer({
    count: Math.ceil(articles.length / columns),
    getScrollElement: () => scroller.current,
    estimateSize: () => size.height,
    gap: cardGap,
    overscan: 1,
  })
  return (
    <div ref={scroller} className="h-full overflow-y-auto [scrollbar-width:none]">
      <ul className="relative" style={{ height: rows.getTotalSize() + cardGap }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <li
            key={key}
            className="absolute inset-x-0 grid"
            style={{ top: start, height: size.height, gap: cardGap, gridTemplateColumns: `repeat(${columns}, 1fr)` }}
          >
            {articles.slice(index * columns, (index + 1) * columns).map(({ bundle }) => (
              <ProductGridTile key={bundle.product.id} bundle={bundle} />
            ))}
          </li>
        ))}
      </ul>
    </div>
  )
}
