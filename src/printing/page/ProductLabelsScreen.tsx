/*
 * Lets the user pick products for bar code labels and set a count for each. One selection, from
 * product id to count, is shared by the list, the panel and the hand scanner, which change it
 * through setCount and tickAll. The chosen products are derived from that selection and the
 * catalogue, so they follow any change of either.
 */
import { useCallback, useMemo, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { CatalogueLoaded } from '../../catalog/page/CatalogueLoaded'
import { pickByCode } from '../../catalog/page/ProductSuggestField'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { useHandScanner } from '../../ui/useHandScanner'
import { type LabelSelection, parseLabelQuantities, withAll, withCount } from '../labelSelection'
import { LabelChoicePanel } from './LabelChoicePanel'
import { LabelProductList } from './LabelProductList'

/** Bar code labels for the goods: which of them, how many, on what. */
export function ProductLabelsScreen() {
  const [query] = useSearchParams()
  // The query is read for the first render only: a later change of the address leaves the
  // selection as it is.
  const [selection, setSelection] = useState<LabelSelection>(() => parseLabelQuantities(query))
  const setCount = useCallback((id: number, count: number) => setSelection(now => withCount(now, id, count)), [])
  const tickAll = useCallback((ids: number[]) => setSelection(now => withAll(now, ids)), [])
  const catalogue = useCatalogue(({ byName }) => byName)
  // Products keep the order of the catalogue, not that in which they were ticked, and a selected
  // id that the catalogue lacks gives none.
  const chosen = useMemo(
    () =>
      selection.size > 0 ? catalogue.flatMap(({ bundle }) => (selection.has(bundle.product.id) ? [bundle] : [])) : [],
    [catalogue, selection],
  )
  const place = useRef<HTMLDivElement>(null)
  // A product found by its code gets one label more: none becomes 1, and 3 becomes 4.
  useHandScanner(place, code =>
    pickByCode(catalogue, code, ({ product: { id } }) => setCount(id, (selection.get(id) ?? 0) + 1)),
  )

  return (
    <OvPageScaffold title="Étiquettes code-barres" backRoute="/products">
      <CatalogueLoaded failure="Impossible de charger les produits">
        <div ref={place} className="@container h-full">
          <div className="flex h-full flex-col gap-4 p-3 @min-[900px]:flex-row">
            <LabelProductList selection={selection} setCount={setCount} tickAll={tickAll} />
            <LabelChoicePanel chosen={chosen} selection={selection} setCount={setCount} />
          </div>
        </div>
      </CatalogueLoaded>
    </OvPageScaffold>
  )
}
