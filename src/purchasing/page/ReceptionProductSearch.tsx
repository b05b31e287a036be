/*
 * Offers the field that adds received goods to a reception, by search or by camera, and the hook
 * that says which products may be received. A picked product goes to `add` and a code read by the
 * camera to `addScannedCode`; the lines themselves stay with the caller.
 */
import { type Ref, useMemo } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { ProductSuggestField } from '../../catalog/page/ProductSuggestField'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import type { ListedProduct } from '../../catalog/sellingList'
import { formatMoney, formatQuantity } from '../../common/format'
import { openScannerPage } from '../../ui/openBarcodeScanner'
import { ScanButton } from '../../ui/ScanButton'

/** The products that come from suppliers: sale units come out of their boxes. */
export function useReceivableProducts(): ListedProduct[] {
  const products = useCatalogue(({ byName }) => byName)
  // Memoised, so the filtered array keeps its identity between renders for as long as the
  // catalogue's list does.
  return useMemo(() => products.filter(({ bundle }) => !bundle.isSaleUnit), [products])
}

interface ReceptionProductSearchProps {
  /**
   * By product id. A product that is absent here is shown with a cost of 0.
   */
  costs: Map<number, number>
  add: (bundle: ProductBundle) => void
  /** Adds what the camera has read, and says what it was. */
  addScannedCode: (code: string) => Promise<string | undefined>
  /**
   * Lets the caller bring the cursor back to the search.
   */
  ref: Ref<HTMLInputElement>
}

export function ReceptionProductSearch({ costs, add, addScannedCode, ref }: ReceptionProductSearchProps) {
  return (
    <ProductSuggestField
      products={useReceivableProducts()}
      detailOf={bundle => suggestionDetail(bundle, costs)}
      hint="Ajouter un article : nom, référence ou code-barres"
      onPick={add}
      trailing={<ScanButton compact action={() => openScannerPage(addScannedCode, 'Scanner les articles reçus')} />}
      autoFocus
      ref={ref}
      data-testid="purchase-product-search"
    />
  )
}

function suggestionDetail({ product: { id, sku }, stockQuantity }: ProductBundle, costs: Map<number, number>): string {
  return `${sku}  ·  stock ${formatQuantity(stockQuantity)}  ·  achat ${formatMoney(costs.get(id) ?? 0)}`
}
