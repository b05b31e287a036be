import { memo, type UIEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { readCatalogue, useCatalogue } from '../../catalog/page/useCatalogue'
import type { ListedProduct } from '../../catalog/sellingList'
import { usePosView } from '../../settings/page/appearance'
import { showMissingNoteDialog } from '../../stock/page/showMissingNoteDialog'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoadFailure } from '../../ui/OvLoadFailure'
import { useWidth } from '../../ui/useWidth'
import { CatalogueLoadingPlaceholder } from './CatalogueLoadingPlaceholder'
import { ProductGrid } from './ProductGrid'
import { ProductListView } from './ProductListView'

/** So many articles more each time that the end of the list comes near: laying out 20,000 takes longer than a key may. */
const portion = 200
const near = 2000

/** The articles that the search has found, as the seller likes to see them. */
export const CatalogueArea = memo(function CatalogueArea({ articles }: { articles: ListedProduct[] }) {
  const place = useRef<HTMLDivElement>(null)
  const scroller = useRef<HTMLDivElement>(null)
  const offset = useRef(0)
  const width = useWidth(place)
  const [count, setCount] = useState(portion)
  const listed = useMemo(() => articles.slice(0, count), [articles, count])
  const isList = usePosView() === 'list'
  const error = useCatalogue(catalogue => catalogue.error)
  const isReading = useCatalogue(catalogue => !catalogue.isComplete)

  // Another search begins at its best find; a sale, which changes the same articles, leaves the list where it is.
  const first = articles[0]?.bundle.product.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: it scrolls when these change
  useLayoutEffect(() => {
    if (offset.current === 0) return
    scroller.current?.scrollTo({ top: 0 })
    setCount(portion)
  }, [first, articles.length])

  function scrolled({ target }: UIEvent) {
    const { scrollTop, clientHeight, scrollHeight } = target as Element
    offset.current = scrollTop
    if (scrollTop + clientHeight + near > scrollHeight && count < articles.length) setCount(count + portion)
  }
  function content() {
    if (error) return <OvLoadFailure title="Impossible de charger les articles" error={error} retry={readCatalogue} />
    if (articles.length === 0)
      return isReading ? <CatalogueLoadingPlaceholder width={width} /> : <CatalogueEmptyState />
    if (width === 0) return null
    const View = isList ? ProductListView : ProductGrid
    return <View articles={listed} width={width} scroller={scroller} />
  }
  return (
    <div ref={place} onScrollCapture={scrolled} className="relative min-h-0 flex-1">
      {content()}
    </div>
  )
})

function CatalogueEmptyState() {
  return (
    <OvEmptyState
      pattern="centre"
      title="Aucun produit trouvé"
      text="Essayez un autre mot ou une autre catégorie."
      action={
        <OvButton
          label="Noter un manquant"
          variant="secondary"
          action={() => showMissingNoteDialog()}
          data-testid="pos-missing"
        />
      }
    />
  )
}
