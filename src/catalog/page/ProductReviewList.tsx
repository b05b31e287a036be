import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual'
import clsx from 'clsx'
import { type ReactNode, useCallback, useMemo, useRef, useState } from 'react'
import { formatCount, formatQuantity } from '../../ui/format'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSearchField } from '../../ui/OvSearchField'
import { foldSearchText, searchWords } from '../foldSearchText'
import type { PendingReview } from '../host/ProductReviewService'
import { matchesSearch } from '../ProductBundle'
import { ReviewAnswerBar } from './ReviewAnswerBar'
import { reviewConflict, reviewDetailLine } from './reviewDetailLine'

/** The products under review: some are ticked, then answered for together, those that a filter hides included. */
export function ProductReviewList({ reviews }: { reviews: PendingReview[] }) {
  const [search, setSearch] = useState('')
  const [chosenCategory, setCategory] = useState<string>()
  const [ticked, setTicked] = useState<ReadonlySet<number>>(new Set())

  const products = useMemo(() => reviews.map(searchableReview), [reviews])
  const categories = useMemo(() => [...new Set(products.map(({ category }) => category))].sort(), [products])
  const category = categories.find(name => name === chosenCategory)
  const visible = useMemo(() => {
    const words = searchWords(search)
    return products.filter(
      product => (category === undefined || product.category === category) && matchesSearch(product.searchText, words),
    )
  }, [products, category, search])
  const selectedIds = useMemo(() => products.map(({ id }) => id).filter(id => ticked.has(id)), [products, ticked])

  const tick = useCallback((ids: number[], isTicked: boolean) => {
    setTicked(ticked => {
      const next = new Set(ticked)
      for (const id of ids) {
        if (isTicked) next.add(id)
        else next.delete(id)
      }
      return next
    })
  }, [])

  return (
    <div className="flex h-full flex-col gap-3 p-3">
      <ReviewRows rows={visible} ticked={ticked} tick={tick}>
        <p className="text-secondary">
          Importés sans leur liste : la caisse ne les vend pas avant la réponse. Cochez des produits, puis choisissez
          leur liste.
        </p>
        <OvSearchField
          hint="Nom, molécule, code-barres"
          value={search}
          onChange={setSearch}
          data-testid="review-search"
        />
        {categories.length > 1 && (
          <div className="-mx-4 flex gap-2 overflow-x-auto px-4 [scrollbar-width:none]">
            <OvFilterChip label="Toutes" selected={category === undefined} action={() => setCategory(undefined)} />
            {categories.map(name => (
              <OvFilterChip
                key={name}
                label={name || 'Sans catégorie'}
                selected={name === category}
                action={() => setCategory(name)}
              />
            ))}
          </div>
        )}
        <OvCheckbox
          label={`${formatCount(visible.length)} produit${visible.length > 1 ? 's' : ''}`}
          checked={visible.length > 0 && visible.every(({ id }) => ticked.has(id))}
          disabled={visible.length === 0}
          onChange={isTicked =>
            tick(
              visible.map(({ id }) => id),
              isTicked,
            )
          }
          className="self-start font-semibold"
          data-testid="review-all"
        />
      </ReviewRows>
      {selectedIds.length > 0 && <ReviewAnswerBar ids={selectedIds} answered={() => tick(selectedIds, false)} />}
    </div>
  )
}

interface SearchableReview {
  id: number
  name: string
  category: string
  searchText: string
  /** The line under the name. */
  details: string
  isConflict: boolean
}

function searchableReview(pending: PendingReview): SearchableReview {
  const { id, name, sku, barcode } = pending.product
  const detail = reviewDetailLine(pending)
  const conflict = reviewConflict(pending)
  const details = [
    detail,
    `stock ${formatQuantity(pending.stockQuantity)}`,
    conflict && `fichier : ${conflict.suggested}, caisse : ${conflict.current}`,
  ]
  return {
    id,
    name,
    category: pending.categoryName ?? '',
    searchText: foldSearchText([name, sku, barcode, detail].join(' ')),
    details: details.filter(Boolean).join(' · '),
    isConflict: pending.review.reason === 'conflict',
  }
}

interface ReviewRowsProps {
  rows: SearchableReview[]
  ticked: ReadonlySet<number>
  tick: (ids: number[], isTicked: boolean) => void
  /** Scrolls with the rows, above them. */
  children: ReactNode
}

function ReviewRows({ rows, ticked, tick, children }: ReviewRowsProps) {
  const scroller = useRef<HTMLDivElement>(null)
  const list = useVirtualizer({
    count: 1 + rows.length,
    getScrollElement: () => scroller.current,
    getItemKey: useCallback(index => rows[index - 1]?.id ?? 'head', [rows]),
    estimateSize: index => (index === 0 ? 200 : 62),
    overscan: 8,
    // The head keeps the cursor in its search field, even out of sight.
    rangeExtractor: range => [...new Set([0, ...defaultRangeExtractor(range)])],
  })
  return (
    <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto rounded-card border border-card bg-surface">
      <div className="relative" style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ key, index, start }) => {
          const row = rows[index - 1]
          return (
            <div
              key={key}
              ref={list.measureElement}
              data-index={index}
              className="absolute inset-x-0 top-0 border-card not-first:border-t"
              style={{ translate: `0 ${start}px` }}
            >
              {row ? (
                <ReviewRow row={row} isTicked={ticked.has(row.id)} tick={tick} />
              ) : (
                <div className="flex flex-col gap-3 px-4 pt-4 pb-2">{children}</div>
              )}
            </div>
          )
        })}
      </div>
      {rows.length === 0 && (
        <div className="h-60">
          <OvEmptyState
            pattern="centre"
            title="Aucun produit trouvé"
            text="Essayez un autre mot ou une autre catégorie."
          />
        </div>
      )}
    </div>
  )
}

type ReviewRowProps = Pick<ReviewRowsProps, 'tick'> & { row: SearchableReview; isTicked: boolean }

function ReviewRow({ row, isTicked, tick }: ReviewRowProps) {
  return (
    <div
      className={clsx('relative py-2.5 pr-4 pl-13', isTicked ? 'bg-brand-tint' : 'hover:bg-surface-hovered')}
      data-testid={`review-row-${row.id}`}
    >
      <div className="line-clamp-2 font-semibold">{row.name}</div>
      <div className={clsx('body-13', row.isConflict ? 'text-warn-ink' : 'text-muted')}>{row.details}</div>
      <OvCheckbox
        aria-label={row.name}
        checked={isTicked}
        onChange={isTicked => tick([row.id], isTicked)}
        className="absolute inset-0 px-4"
      />
    </div>
  )
}
