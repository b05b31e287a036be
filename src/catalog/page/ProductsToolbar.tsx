/*
 * Lets the user narrow the product list by text, scanned code, stock level and category. It holds
 * no filter of its own: each control shows a value from `filter` and reports just the field it
 * edits through `change`. The chips and the category select sit in a memoised part that is not
 * given the search text, so keystrokes redraw only the field. Counts are taken from the whole
 * catalogue and not from the filtered list, so they stay put while filters change.
 */
import { memo, useMemo, useRef } from 'react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatCount, plural } from '../../common/format'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvSelect } from '../../ui/OvSelect'
import { namedOptions } from '../../ui/optionsOf'
import { useHandScanner } from '../../ui/useHandScanner'
import { useKeysOnTop } from '../../ui/useKeysOnTop'
import { type ProductsFilter, StockFilter, stockFilterCounts, stockFilters } from '../productsList'
import { InactiveProducts } from './InactiveProducts'
import { useCatalogue, useCategories } from './useCatalogue'

interface ProductsToolbarProps {
  filter: ProductsFilter
  /**
   * Takes only the fields to replace. It should keep its identity between renders, or the memoised
   * filters are redrawn at each keystroke.
   */
  change: (edit: Partial<ProductsFilter>) => void
}

export function ProductsToolbar({ filter, change }: ProductsToolbarProps) {
  // Handed to both the key and the scanner hook below, to tie them to this toolbar.
  const place = useRef<HTMLDivElement>(null)
  const search = useRef<HTMLInputElement>(null)
  // F2 selects the text already in the field, so that the next search replaces it.
  useKeysOnTop(place, ({ key }) => {
    if (key === 'F2') search.current?.select()
    return key === 'F2'
  })
  // One code after the other, each in place of the last.
  useHandScanner(place, code => change({ search: code }))
  return (
    <div ref={place} className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <OvSearchField
        ref={search}
        hint="Produit, référence ou code-barres"
        shortcut="F2"
        value={filter.search}
        onChange={search => change({ search })}
        className="w-80 touch:w-75"
      />
      <Filters categoryId={filter.categoryId} stockFilter={filter.stockFilter} change={change} />
    </div>
  )
}

/**
 * Leaving out `search` is what makes the memo work: typing then changes none of these props.
 */
type FiltersProps = Omit<ProductsFilter, 'search'> & Pick<ProductsToolbarProps, 'change'>

/** Typing leaves them as they are. */
const Filters = memo(function Filters({ categoryId, stockFilter, change }: FiltersProps) {
  // While undefined, the chips show no number, and the summary and the inactive products are left
  // out.
  const counts = useCounts()
  const categories = useCategories()
  const canManage = usePermissionSet().allows('products.manage')
  return (
    <>
      <div className="flex flex-wrap gap-2">
        {stockFilters.map(filter => (
          <OvFilterChip
            key={filter}
            label={StockFilter[filter].label}
            tone={StockFilter[filter].tone}
            count={counts?.[filter]}
            selected={filter === stockFilter}
            action={() => change({ stockFilter: filter })}
          />
        ))}
      </div>
      <div className="flex w-full flex-wrap items-center gap-x-3 gap-y-1">
        <OvSelect
          aria-label="Catégorie"
          value={categoryId}
          options={[{ value: null, label: 'Toutes les catégories' }, ...namedOptions(categories)]}
          onChange={categoryId => change({ categoryId })}
          className="w-65"
        />
        {counts && <p className="body-13 text-secondary">{summary(counts)}</p>}
        {counts && canManage && <InactiveProducts />}
      </div>
    </>
  )
})

/** None while only the first products are here. */
function useCounts(): Record<StockFilter, number> | undefined {
  // Picked from the store one by one, so that changes to its other fields do not redraw the
  // filters.
  const products = useCatalogue(catalogue => catalogue.byName)
  const isComplete = useCatalogue(catalogue => catalogue.isComplete)
  // Counting a partial catalogue would give totals that are too low, so it waits for the complete
  // one.
  return useMemo(() => (isComplete ? stockFilterCounts(products) : undefined), [products, isComplete])
}

/**
 * The total is named even when it is 0, the other two only above 0. With 120 in all, 3 low and 0
 * out, it reads "120 articles · 3 en stock bas".
 */
function summary({ all, low, out }: Record<StockFilter, number>): string {
  const parts = [`${formatCount(all)} article${plural(all)}`]
  if (low > 0) parts.push(`${formatCount(low)} en stock bas`)
  if (out > 0) parts.push(`${formatCount(out)} en rupture`)
  return parts.join(' · ')
}
