import clsx from 'clsx'
import type { ListedProduct } from '../../catalog/sellingList'
import { isTouchLayout } from '../../settings/appearance'
import { useUiPrefs } from '../../settings/page/appearance'
import { OvVirtualList } from '../../ui/OvVirtualList'
import type { CatalogueView } from './ProductGrid'
import { articleColumns, ProductListRow } from './ProductListRow'

const idOf = ({ bundle }: ListedProduct) => bundle.product.id

/** One article a line, with what a pharmacist looks for: molecule, lot to sell, stock. */
export function ProductListView({ articles, width, scroller }: CatalogueView) {
  const isTouch = isTouchLayout(useUiPrefs().touchMode)
  const isWide = width >= 760
  const isCompact = width < 480
  return (
    <div className="flex h-full flex-col overflow-hidden rounded-card border border-card bg-surface">
      {isWide && (
        <div className={clsx(articleColumns.wide, 'h-9 shrink-0 border-b border-card overline-label')}>
          <span className="col-span-2">Article</span>
          <span>Lot à vendre</span>
          <span className="text-right">Stock</span>
          <span className="text-right">Prix</span>
        </div>
      )}
      <OvVirtualList
        rows={articles}
        keyOf={idOf}
        rowHeight={isTouch ? 72 : 60}
        scroller={scroller}
        className="min-h-0 flex-1"
      >
        {({ bundle }) => <ProductListRow bundle={bundle} isWide={isWide} isCompact={isCompact} />}
      </OvVirtualList>
    </div>
  )
}
