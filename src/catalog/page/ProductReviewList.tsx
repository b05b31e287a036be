/*
 * Turns the pending reviews into searchable rows, narrows them by category and words, and keeps
 * track of which are ticked. Ticks are held by id and apart from the filter, so the selection can
 * be wider than what is visible. The answer bar therefore receives the ids of the whole selection
 * and the names of those the filter hides, and its ids are unticked once answered. A code from the
 * hand scanner lands in the search field and filters like typed text.
 */
import clsx from 'clsx'
import { useMemo, useRef, useState } from 'react'
import { matchesSearch, searchableText, searchWords } from '../../common/foldSearchText'
import { formatCount, formatQuantity, plural } from '../../common/format'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { useHandScanner } from '../../ui/useHandScanner'
import type { PendingReview } from '../host/ProductReviewService'
import { ReviewAnswerBar } from './ReviewAnswerBar'
import { reviewConflict, reviewDetailLine } from './reviewDetailLine'

/** The products under review: some are ticked, then answered for together, those that a filter hides included. */
export function ProductReviewList({ reviews }: { reviews: PendingReview[] }) {
  const place = useRef<HTMLDivElement>(null)
  const [search, setSearch] = useState('')
  const [chosenCategory, setCategory] = useState<string>()
  // Ids and not rows, so that ticks survive when the reviews are loaded again. The id of a product
  // that has left the list may remain here without effect, since the selection is read from the
  // present products.
  const [ticked, setTicked] = useState<ReadonlySet<number>>(new Set())

  // The search text is prepared once for each set of reviews, so typing only has to match against
  // it.
  const products = useMemo(() => reviews.map(searchableReview), [reviews])
  // Products without a category put an empty name in this list, and sorting places it first.
  const categories = useMemo(() => [...new Set(products.map(({ category }) => category))].sort(), [products])
  // The choice is looked up among the categories still present. When the last product of the
  // chosen one has gone, this becomes undefined and the list shows everything again instead of
  // staying empty.
  const category = categories.find(name => name === chosenCategory)
  const visible = useMemo(() => {
    const words = searchWords(search)
    // Compared with undefined and not tested for truth, because the empty name is a real choice:
    // the products without a category.
    return products.filter(
      product => (category === undefined || product.category === category) && matchesSearch(product.searchText, words),
    )
  }, [products, category, search])
  const selected = useMemo(() => products.filter(({ id }) => ticked.has(id)), [products, ticked])
  const selectedIds = selected.map(({ id }) => id)
  // With products 1, 2 and 3 ticked and a filter that shows 2 and 4, this gives the names of 1 and
  // 3. Comparing the objects themselves works because both lists are filtered from the same
  // products.
  const hidden = useMemo(() => {
    const shown = new Set(visible)
    return selected.filter(product => !shown.has(product)).map(({ name }) => name)
  }, [selected, visible])

  useHandScanner(place, code => setSearch(code))

  /** Others may have been ticked while an answer was being recorded. */
  function tick(ids: number[], isTicked: boolean) {
    setTicked(ticked => {
      // A copy, since React compares state by identity and a set changed in place would not be
      // redrawn.
      const next = new Set(ticked)
      for (const id of ids) {
        if (isTicked) next.add(id)
        else next.delete(id)
      }
      return next
    })
  }

  // The checkbox in the head speaks for the visible rows alone: clearing it leaves hidden ticks as
  // they are. Its test for a length above 0 matters because every is true for an empty list, which
  // would show as ticked.
  return (
    <div ref={place} className="flex h-full flex-col gap-3 p-3">
      <OvVirtualList
        rows={visible}
        label="Produits à vérifier"
        keyOf={idOf}
        rowHeight={60}
        className="min-h-0 flex-1 rounded-card border border-card bg-surface"
        head={
          <div className="flex flex-col gap-3 px-4 pt-4 pb-2">
            <p className="text-secondary">
              Importés sans leur liste : la caisse ne les vend pas avant la réponse. Cochez des produits, puis
              choisissez leur liste.
            </p>
            <OvSearchField
              hint="Nom, molécule, code-barres"
              value={search}
              onChange={setSearch}
              data-testid="review-search"
            />
            {categories.length > 1 && <CategoryChips names={categories} chosen={category} choose={setCategory} />}
            <OvCheckbox
              label={`${formatCount(visible.length)} produit${plural(visible.length)}`}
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
            {visible.length === 0 && (
              <div className="h-60">
                <OvEmptyState
                  pattern="centre"
                  title="Aucun produit trouvé"
                  text="Essayez un autre mot ou une autre catégorie."
                />
              </div>
            )}
          </div>
        }
      >
        {row => <ReviewRow row={row} isTicked={ticked.has(row.id)} tick={tick} />}
      </OvVirtualList>
      {selected.length > 0 && (
        <ReviewAnswerBar ids={selectedIds} hidden={hidden} answered={() => tick(selectedIds, false)} />
      )}
    </div>
  )
}

interface CategoryChipsProps {
  names: string[]
  chosen: string | undefined
  choose: (name: string | undefined) => void
}

/**
 * Undefined stands for all categories and the empty name for products without one, so the two must
 * not be merged. Only the label replaces the empty name; choose receives it unchanged.
 */
function CategoryChips({ names, chosen, choose }: CategoryChipsProps) {
  return (
    <div className="-mx-4 flex gap-2 overflow-x-auto px-4 [scrollbar-width:none]">
      <OvFilterChip label="Toutes" selected={chosen === undefined} action={() => choose(undefined)} />
      {names.map(name => (
        <OvFilterChip
          key={name}
          label={name || 'Sans catégorie'}
          selected={name === chosen}
          action={() => choose(name)}
        />
      ))}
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

/**
 * Defined outside the component, so the list is given the same function at each render.
 */
const idOf = ({ id }: SearchableReview) => id

/**
 * Gathers what a row shows and what the search looks through. The name and the detail line are
 * searchable, as are the two codes, but the stock and the conflict are only displayed.
 */
function searchableReview(pending: PendingReview): SearchableReview {
  const { id, name, sku, barcode } = pending.product
  const detail = reviewDetailLine(pending)
  const conflict = reviewConflict(pending)
  // Parts that are empty or missing are dropped before joining, so no stray separator appears:
  // without a detail or a conflict, the line is the stock alone.
  const details = [
    detail,
    `stock ${formatQuantity(pending.stockQuantity)}`,
    conflict && `fichier : ${conflict.suggested}, caisse : ${conflict.current}`,
  ]
  return {
    id,
    name,
    category: pending.categoryName ?? '',
    searchText: searchableText([name, detail], [sku, barcode]),
    details: details.filter(Boolean).join(' · '),
    isConflict: pending.review.reason === 'conflict',
  }
}

interface ReviewRowProps {
  row: SearchableReview
  isTicked: boolean
  /**
   * Takes several ids so that a single row and the checkbox for all visible rows can share it.
   */
  tick: (ids: number[], isTicked: boolean) => void
}

/**
 * The checkbox is stretched over the whole row, so a click anywhere on it ticks the product. That
 * needs the row to stay the positioned ancestor. The name is given to the checkbox as its label,
 * because the visible text is not tied to it.
 */
function ReviewRow({ row, isTicked, tick }: ReviewRowProps) {
  return (
    <div
      className={clsx(
        'relative border-t border-card py-2.5 pr-4 pl-13',
        isTicked ? 'bg-brand-tint' : 'hover:bg-surface-hovered',
      )}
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
