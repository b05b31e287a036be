import { Search } from 'lucide-react'
import { type Ref, useMemo, useState } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { findByCode, plainSearch } from '../../catalog/plainSearch'
import type { ListedProduct } from '../../catalog/sellingList'
import { formatMoney, formatQuantity } from '../../common/format'
import { OvSuggestField } from '../../ui/OvSuggestField'
import { openScannerPage } from '../../ui/openBarcodeScanner'
import { ScanButton } from '../../ui/ScanButton'
import { showAppSnack } from '../../ui/showAppSnack'

const mostSuggestions = 12

/** The products that come from suppliers: sale units come out of their boxes. */
export function useReceivableProducts(): ListedProduct[] {
  const products = useCatalogue(({ byName }) => byName)
  return useMemo(() => products.filter(({ bundle }) => !bundle.isSaleUnit), [products])
}

export const sayNothingFits = (text: string) =>
  showAppSnack(`Aucun article ne correspond à « ${text} »`, { tone: 'warn' })

interface ReceptionProductSearchProps {
  costs: Map<number, number>
  add: (bundle: ProductBundle) => void
  /** Adds what the camera has read, and says what it was. */
  addScannedCode: (code: string) => Promise<string | undefined>
  ref: Ref<HTMLInputElement>
}

export function ReceptionProductSearch({ costs, add, addScannedCode, ref }: ReceptionProductSearchProps) {
  const products = useReceivableProducts()
  const [text, setText] = useState('')
  const found = useMemo(() => plainSearch(products, text, mostSuggestions), [products, text])

  function pick(bundle: ProductBundle) {
    add(bundle)
    setText('')
  }
  function submitSearch() {
    if (!text.trim()) return
    const bundle = findByCode(products, text) ?? (found.length === 1 ? found[0] : undefined)
    if (bundle) pick(bundle)
    else if (found.length === 0) sayNothingFits(text)
  }

  return (
    <OvSuggestField
      hint="Ajouter un article : nom, référence ou code-barres"
      aria-label="Ajouter un article"
      icon={Search}
      value={text}
      onChange={setText}
      suggestions={found.map(bundle => ({
        value: bundle,
        label: bundle.product.name,
        detail: suggestionDetail(bundle, costs),
      }))}
      onPick={pick}
      onKeyDown={event => {
        // One that the arrows have reached is picked by the list.
        const isChosen = event.currentTarget.getAttribute('aria-activedescendant')
        if (event.key === 'Enter' && !isChosen) submitSearch()
      }}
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
