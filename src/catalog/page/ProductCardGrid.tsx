/*
 * Lays the product cards out in one or two columns and mounts only the rows in or near the visible
 * part. The virtualizer counts rows, not products: the index of a row is turned back into a slice
 * of the products, and its start places the cards absolutely.
 */
import { useVirtualizer } from '@tanstack/react-virtual'
import { OvPullToRefresh } from '../../ui/OvPullToRefresh'
import { ProductCard } from './ProductCard'
import type { ProductsView } from './ProductsList'

const cardHeight = 150
const gap = 12
const narrowestPair = 860

export function ProductCardGrid({ products, scroller, refresh, width }: ProductsView & { width: number }) {
  const columns = width >= narrowestPair ? 2 : 1
  // Five products in two columns make ceil(5 / 2) = 3 rows, and the last one slices from 4 to 6,
  // which yields a single card.
  const rows = useVirtualizer({
    count: Math.ceil(products.length / columns),
    getScrollElement: () => scroller.current,
    // Rows are not measured, so this must stay the height that the list items are given, or rows
    // would overlap or drift apart.
    estimateSize: () => cardHeight,
    gap,
    overscan: 1,
  })
  // With two columns a card is calc(50% - 6px) wide and the second starts at calc(50% + 6px),
  // which leaves the gap of 12 between them.
  return (
    <OvPullToRefresh ref={scroller} refresh={refresh} className="h-full">
      <ul className="relative" style={{ height: rows.getTotalSize() + gap }}>
        {rows.getVirtualItems().flatMap(({ index, start }) =>
          products.slice(index * columns, (index + 1) * columns).map(({ bundle }, column) => (
            <li
              key={index * columns + column}
              data-row={bundle.product.id}
              className="absolute"
              style={{
                height: cardHeight,
                width: `calc(${100 / columns}% - ${(gap * (columns - 1)) / columns}px)`,
                left: column && `calc(50% + ${gap / 2}px)`,
                top: start,
              }}
            >
              <ProductCard bundle={bundle} />
            </li>
          )),
        )}
      </ul>
    </OvPullToRefresh>
  )
}
