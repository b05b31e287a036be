/*
 * Shows the catalogue as a searchable list of checkboxes, to choose the products that get labels.
 * The search text is the one state kept here; it narrows the rows, and ticking all applies to the
 * rows found. Whether a row is ticked is read from the caller's selection, and presses go back
 * through the callbacks, so the list never changes the selection itself.
 */
import clsx from 'clsx'
import { memo, useMemo, useState } from 'react'
import { counterPrice, hasBarcode, type ProductBundle } from '../../catalog/ProductBundle'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { useProductSearch } from '../../catalog/page/useProductSearch'
import type { ListedProduct } from '../../catalog/sellingList'
import { searchWords } from '../../common/foldSearchText'
import { formatCount, formatMoney } from '../../common/format'
import { OvButton } from '../../ui/OvButton'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvVirtualList } from '../../ui/OvVirtualList'
import type { LabelSelection } from '../labelSelection'

interface LabelProductListProps {
  selection: LabelSelection
  /**
   * A row sends 1 when it is ticked and 0 when it is unticked.
   */
  setCount: (id: number, count: number) => void
  /**
   * Gets the ids of all products found, also those not scrolled into view.
   */
  tickAll: (ids: number[]) => void
}

export function LabelProductList({ selection, setCount, tickAll }: LabelProductListProps) {
  const [search, setSearch] = useState('')
  const products = useFoundProducts(search)
  return (
    <OvSectionCard spacing={0} className="flex min-h-0 min-w-0 flex-1 flex-col overflow-hidden">
      <div className="flex items-center gap-2 p-3">
        <OvSearchField
          className="flex-1"
          hint="Rechercher un article"
          value={search}
          onChange={setSearch}
          data-testid="labels-search"
        />
        <OvButton
          label={`Tout cocher (${formatCount(products.length)})`}
          variant="secondary"
          action={products.length > 0 ? () => tickAll(products.map(({ bundle }) => bundle.product.id)) : undefined}
        />
      </div>
      {products.length === 0 ? (
        <OvEmptyState pattern="corner" title="Aucun article trouvé" text="Essayez un autre mot." />
      ) : (
        <OvVirtualList
          rows={products}
          choice={search}
          label="Articles"
          keyOf={idOf}
          rowHeight={58}
          className="min-h-0 flex-1"
        >
          {({ bundle }) => (
            <LabelProductRow bundle={bundle} isTicked={selection.has(bundle.product.id)} setCount={setCount} />
          )}
        </OvVirtualList>
      )}
    </OvSectionCard>
  )
}

/**
 * Rows are known by product and not by place, as a search moves them.
 */
const idOf = ({ bundle }: ListedProduct) => bundle.product.id

function useFoundProducts(search: string): ListedProduct[] {
  const catalogue = useCatalogue(({ byName }) => byName)
  const find = useProductSearch(catalogue)
  // A search of blanks alone counts as none and gives the catalogue array itself. The result is
  // kept until the catalogue, the search function or the text changes, so ticking a product
  // doesn't search again.
  return useMemo(() => (search.trim() ? find(searchWords(search)) : catalogue), [catalogue, find, search])
}

interface LabelProductRowProps {
  bundle: ProductBundle
  isTicked: boolean
  setCount: (id: number, count: number) => void
}

/**
 * With `memo`, a tick draws again the rows whose props changed and not the whole list. That is why
 * a row gets `isTicked` and not the selection, which would be another map after each change; it
 * also needs `setCount` to stay the same function between renders.
 */
const LabelProductRow = memo(function LabelProductRow({ bundle, isTicked, setCount }: LabelProductRowProps) {
  const { id, name, barcode } = bundle.product
  // A product without a code can be ticked too; the warning colour tells that it has none.
  const isLabelled = hasBarcode(bundle)
  // The label is tied to the checkbox by id, so a press anywhere on the row ticks it.
  return (
    <label htmlFor={`label-${id}`} className="flex items-center gap-3 border-t border-card px-4 py-2.5 hover:bg-wash">
      <OvCheckbox
        id={`label-${id}`}
        aria-label={name}
        checked={isTicked}
        onChange={isTicked => setCount(id, isTicked ? 1 : 0)}
      />
      <span className="min-w-0">
        <span className="block truncate body-14 font-semibold text-strong">{name}</span>
        <span
          className={clsx(
            'block truncate body-12.5 whitespace-pre tabular-nums',
            isLabelled ? 'text-muted' : 'text-warn-ink',
          )}
        >
          {isLabelled ? barcode : 'Sans code-barres'}
          {`  ·  ${formatMoney(counterPrice(bundle))}`}
        </span>
      </span>
    </label>
  )
})
