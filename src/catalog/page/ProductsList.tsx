/*
 * Holds the filter of the product list and shows what passes it, as a table or as cards. The
 * toolbar edits the filter through one stable callback; the catalogue store is then narrowed by
 * category and stock, and after that by the search words. The result goes to whichever view fits,
 * together with a scroller ref that is owned here, so that a change of filter can take the list
 * back to its top. When nothing is left, the reason decides what is shown: still loading, filters
 * too narrow, or a catalogue without products.
 */
import clsx from 'clsx'
import { type RefObject, useCallback, useMemo, useRef, useState } from 'react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { searchWords } from '../../common/foldSearchText'
import { useIsTouch } from '../../settings/page/appearance'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoading } from '../../ui/OvLoading'
import { OvPullToRefresh } from '../../ui/OvPullToRefresh'
import { useWidth } from '../../ui/useWidth'
import { filteredProducts, isFiltered, noProductsFilter, type ProductsFilter } from '../productsList'
import type { ListedProduct } from '../sellingList'
import { EmptyCatalogue } from './EmptyCatalogue'
import { ProductCardGrid } from './ProductCardGrid'
import { ProductsTable } from './ProductsTable'
import { ProductsToolbar } from './ProductsToolbar'
import { SampleDataBanner } from './SampleDataBanner'
import { useCatalogue, useChosenCategory } from './useCatalogue'
import { useProductSearch } from './useProductSearch'

/** What the table and the cards take alike. */
export interface ProductsView {
  /**
   * Already filtered and searched; the views draw them as they come.
   */
  products: ListedProduct[]
  /**
   * Created by the list and attached by the view. It is null while neither view is mounted.
   */
  scroller: RefObject<HTMLDivElement | null>
  refresh: () => Promise<unknown>
}

/**
 * In pixels, measured on the list's own place and not on the window: 900 gives the table, 899 the
 * cards.
 */
const narrowestTable = 900

export function ProductsList({ refresh }: { refresh: () => Promise<unknown> }) {
  const canManage = usePermissionSet().allows('products.manage')
  // The filter as it was picked. What the list and toolbar use is `filter` below, whose category
  // has gone through `useChosenCategory`.
  const [chosen, setFilter] = useState(noProductsFilter)
  const filter = { ...chosen, categoryId: useChosenCategory(chosen.categoryId) }
  const products = useProducts(filter)
  const scroller = useRef<HTMLDivElement>(null)

  // Merges the edit into the latest filter, so `{ search: 'x' }` leaves category and stock alone.
  // The updater form lets the dependencies stay empty, and the memoised filters of the toolbar
  // rely on that stable identity.
  const change = useCallback((edit: Partial<ProductsFilter>) => {
    scroller.current?.scrollTo({ top: 0 })
    setFilter(filter => ({ ...filter, ...edit }))
  }, [])

  return (
    <div className="flex h-full flex-col gap-3 p-3">
      <ProductsToolbar filter={filter} change={change} />
      {canManage && <SampleDataBanner />}
      {products.length > 0 ? (
        <ProductsInView products={products} scroller={scroller} refresh={refresh} />
      ) : (
        <OvPullToRefresh refresh={refresh} className="min-h-60 flex-1">
          <NoProducts clear={isFiltered(filter) ? () => setFilter(noProductsFilter) : undefined} />
        </OvPullToRefresh>
      )}
    </div>
  )
}

function useProducts({ search, categoryId, stockFilter }: ProductsFilter): ListedProduct[] {
  const catalogue = useCatalogue(({ byName }) => byName)
  // The search is left out of the dependencies, so typing does not filter the whole catalogue
  // again.
  const products = useMemo(
    () => filteredProducts(catalogue, { categoryId, stockFilter }),
    [catalogue, categoryId, stockFilter],
  )
  const find = useProductSearch(products)
  // A blank search returns the filtered array itself, not a copy, and so keeps its order and
  // identity.
  return useMemo(() => (search.trim() ? find(searchWords(search)) : products), [products, find, search])
}

/** As a table where there is room for one and a mouse to use it with, else as cards. */
function ProductsInView(view: ProductsView) {
  const place = useRef<HTMLDivElement>(null)
  // Nothing is drawn until the width is above zero, which avoids mounting one view only to swap it
  // for the other.
  const width = useWidth(place)
  const isTouch = useIsTouch()
  const isTable = !isTouch && width >= narrowestTable
  return (
    <div ref={place} className={clsx('relative min-h-60 flex-1', !isTable && '-mb-3')}>
      {width > 0 && (isTable ? <ProductsTable {...view} /> : <ProductCardGrid {...view} width={width} />)}
    </div>
  )
}

/** `clear` takes the filters away that may be why. */
function NoProducts({ clear }: { clear?: () => void }) {
  // Asked first: with part of the catalogue still to come, an empty result does not yet prove that
  // nothing matches.
  const isComplete = useCatalogue(catalogue => catalogue.isComplete)
  if (!isComplete) return <OvLoading />
  // Given only when a filter is set. Without one, the empty list means that the catalogue itself
  // has nothing to show.
  if (clear) {
    return (
      <OvEmptyState
        pattern="centre"
        title="Aucun produit trouvé"
        text="Essayez un autre mot ou retirez un filtre."
        action={<OvButton label="Effacer les filtres" variant="secondary" action={clear} />}
      />
    )
  }
  return <EmptyCatalogue />
}
