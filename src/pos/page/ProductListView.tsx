/*
 * Shows the articles as a scrolling list and picks the layout for all rows from the width: wide
 * with a header from 760, compact under 480, narrow between the two.
 */
import clsx from 'clsx'
import type { CatalogueView } from './CatalogueArea'
import { articleColumns, ProductListRow } from './ProductListRow'

/** One article a line, with what a pharmacist looks for: molecule, lot to sell, stock. */
export function ProductListView({ articles, width, scroller, end }: CatalogueView) {
  const isWide = width >= 760
  const isCompact = width < 480
  // Header and list both reserve the scrollbar's gutter; if only one did, the headings would shift
  // against their columns. "Article" spans picture and name, and the cart column has no heading.
  return (
    <div className="flex h-full flex-col overflow-hidden rounded-card border border-card bg-surface">
      {isWide && (
        <div
          className={clsx(
            articleColumns.wide,
            'h-9 shrink-0 overflow-hidden border-b border-card overline-label [scrollbar-gutter:stable]',
          )}
        >
          <span className="col-span-2">Article</span>
          <span>Lot à vendre</span>
          <span className="text-right">Stock</span>
          <span className="text-right">Prix</span>
        </div>
      )}
      <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]">
        {articles.map(({ bundle }, index) => (
          <ProductListRow key={index} bundle={bundle} isWide={isWide} isCompact={isCompact} />
        ))}
        {end}
      </div>
    </div>
  )
}
