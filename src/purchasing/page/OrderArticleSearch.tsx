/*
 * Offers two ways to add an article to an order, typing and scanning, both limited to the same
 * orderable products. Typed text becomes a short list of proposals, and the one picked goes to
 * add; a scanned code skips the text and goes to addScanned, which lets the caller treat it
 * differently.
 */
import { Search } from 'lucide-react'
import { type RefObject, useMemo, useState } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { pickByCode, sayNothingFits } from '../../catalog/page/ProductSuggestField'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { useProductSearch } from '../../catalog/page/useProductSearch'
import { sellingSearch } from '../../catalog/sellingList'
import { OvSuggestField } from '../../ui/OvSuggestField'
import { useHandScanner } from '../../ui/useHandScanner'

const mostProposals = 12

interface OrderArticleSearchProps {
  /** The page, on which a scanned article is added wherever the cursor is. */
  place: RefObject<HTMLElement | null>
  add: (bundle: ProductBundle) => void
  addScanned: (bundle: ProductBundle) => void
}

/** Finds what can be ordered: products with a stock. Sale units come out of their boxes. */
export function OrderArticleSearch({ place, add, addScanned }: OrderArticleSearchProps) {
  const products = useCatalogue(({ byName }) => byName)
  // Memoised because the search, and through it the proposals, are built on this list.
  const orderable = useMemo(
    () => products.filter(({ bundle }) => bundle.product.trackStock && !bundle.isSaleUnit),
    [products],
  )
  const find = useProductSearch(orderable)
  const [text, setText] = useState('')
  // Blank text proposes nothing, rather than the first 12 articles of the catalogue.
  const proposals = useMemo(() => (text.trim() ? sellingSearch(find, text).slice(0, mostProposals) : []), [find, text])
  useHandScanner(place, code => pickByCode(orderable, code, addScanned))

  // Emptying the text also empties the proposals, so the field is ready for the next article.
  function pick(bundle: ProductBundle) {
    add(bundle)
    setText('')
  }

  return (
    <OvSuggestField
      hint="Ajouter un article : nom, molécule ou code-barres"
      aria-label="Ajouter un article"
      icon={Search}
      value={text}
      onChange={setText}
      suggestions={proposals.map(({ bundle }) => ({ value: bundle, label: bundle.product.name }))}
      onPick={pick}
      onKeyDown={event => {
        // One that the arrows have reached is picked by the list.
        const isChosen = event.currentTarget.getAttribute('aria-activedescendant')
        // Enter without an arrow key takes the first proposal; on blank text it does nothing.
        if (event.key !== 'Enter' || isChosen || !text.trim()) return
        if (proposals[0]) pick(proposals[0].bundle)
        else sayNothingFits(text)
      }}
      data-testid="order-search"
    />
  )
}
