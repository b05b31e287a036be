import {
  memo,
  type ReactNode,
  type RefObject,
  useDeferredValue,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { noteMissing } from '../../cart/page/noteMissing'
import { EmptyCatalogue } from '../../catalog/page/EmptyCatalogue'
import { readCatalogue, useCatalogue } from '../../catalog/page/useCatalogue'
import type { ListedProduct } from '../../catalog/sellingList'
import { usePosView } from '../../settings/page/appearance'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { NearEnd } from '../../ui/NearEnd'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoadFailure } from '../../ui/OvLoadFailure'
import { useWidth } from '../../ui/useWidth'
import { CatalogueLoadingPlaceholder } from './CatalogueLoadingPlaceholder'
import { ProductGrid } from './ProductGrid'
import { ProductListView } from './ProductListView'

/** What the list and the cards take alike. */
export interface CatalogueView {
  articles: ListedProduct[]
  width: number
  scroller: RefObject<HTMLDivElement | null>
  /** Stands last in what scrolls. */
  end: ReactNode
}

/**
 * What fills the window is drawn at once, and more whenever the end comes near. The places stay as other articles come
 * into them: that takes a third of the time that new ones would, at each key typed.
 */
const places = 12

/** What lies below the window follows right after: the seller sees the others sooner. */
const placesInWindow = 8

interface CatalogueAreaProps {
  articles: ListedProduct[]
  place: RefObject<HTMLDivElement | null>
}

/** The articles that the search has found, as the seller likes to see them. */
export const CatalogueArea = memo(function CatalogueArea({ articles, place }: CatalogueAreaProps) {
  const scroller = useRef<HTMLDivElement>(null)
  const offset = useRef(0)
  const width = useWidth(place)
  const [count, setCount] = useState(places)
  const later = useDeferredValue(articles)
  const listed = useMemo(() => {
    const below = later.slice(placesInWindow, Math.min(count, articles.length))
    return [...articles.slice(0, placesInWindow), ...below]
  }, [articles, later, count])
  const isList = usePosView() === 'list'
  const error = useCatalogue(catalogue => catalogue.error)
  const isReading = useCatalogue(catalogue => !catalogue.isComplete)

  // Another search begins at its best find; a sale, which changes the same articles, leaves the list where it is.
  const first = articles[0]?.bundle.product.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: it scrolls when these change
  useLayoutEffect(() => {
    if (offset.current === 0) return
    scroller.current?.scrollTo({ top: 0 })
    setCount(places)
  }, [first, articles.length])

  function content() {
    if (error) return <OvLoadFailure title="Impossible de charger les articles" error={error} retry={readCatalogue} />
    if (articles.length === 0)
      return isReading ? <CatalogueLoadingPlaceholder width={width} /> : <CatalogueEmptyState />
    if (width === 0) return null
    const View = isList ? ProductListView : ProductGrid
    const end = count < articles.length && <NearEnd key={count} reached={() => setCount(count + places)} />
    return <View articles={listed} width={width} scroller={scroller} end={end} />
  }
  return (
    <div
      ref={place}
      role="toolbar"
      aria-label="Articles"
      onKeyDown={moveWithArrows}
      onScrollCapture={({ target }) => {
        offset.current = (target as Element).scrollTop
      }}
      className="relative min-h-0 flex-1"
    >
      {content()}
    </div>
  )
})

function CatalogueEmptyState() {
  const isNothingOnSale = useCatalogue(({ inSellingOrder }) => inSellingOrder.length === 0)
  if (isNothingOnSale) return <EmptyCatalogue />
  return (
    <OvEmptyState
      pattern="centre"
      title="Aucun produit trouvé"
      text="Essayez un autre mot ou une autre catégorie."
      action={
        <OvButton
          label="Noter un manquant"
          variant="secondary"
          action={() => noteMissing()}
          data-testid="pos-missing"
        />
      }
    />
  )
}
