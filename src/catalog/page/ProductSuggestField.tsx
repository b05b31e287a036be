import { Search } from 'lucide-react'
import { type ComponentProps, type ReactNode, useMemo, useState } from 'react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { useAuth } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { openPage } from '../../ui/navigation'
import { OvSuggestField } from '../../ui/OvSuggestField'
import { showAppSnack } from '../../ui/showAppSnack'
import { showToast } from '../../ui/showToast'
import { findByCode } from '../findByCode'
import { normalizeScanCode } from '../normalizeScanCode'
import type { ProductBundle } from '../ProductBundle'
import { type ListedProduct, sellingSearch } from '../sellingList'
import { useCatalogue } from './useCatalogue'
import { useProductSearch } from './useProductSearch'

type Field = ComponentProps<typeof OvSuggestField<ProductBundle>>
type Props = Omit<Field, 'value' | 'onChange' | 'suggestions' | 'icon'> & {
  /** Those that can be picked. */
  products: ListedProduct[]
  /** What is said of a product beside its name. */
  detailOf: (bundle: ProductBundle) => ReactNode
}

const mostSuggestions = 12

/** Finds a product as the till does, and is ready for the next one. */
export function ProductSuggestField({ products, detailOf, onPick, ...field }: Props) {
  const [text, setText] = useState('')
  const find = useProductSearch(products)
  const found = useMemo(
    () => (text.trim() ? sellingSearch(find, text).slice(0, mostSuggestions) : []).map(({ bundle }) => bundle),
    [find, text],
  )

  function pick(bundle: ProductBundle) {
    setText('')
    onPick(bundle)
  }
  function submit() {
    const only = found.length === 1 ? found[0] : findByCode(products, text)
    if (only) pick(only)
    else if (text.trim() && found.length === 0) sayNothingFits(text)
  }

  return (
    <OvSuggestField
      aria-label={field.hint}
      {...field}
      icon={Search}
      value={text}
      onChange={setText}
      suggestions={found.map(bundle => ({ value: bundle, label: bundle.product.name, detail: detailOf(bundle) }))}
      onPick={pick}
      onKeyDown={event => {
        // One that the arrows have reached is picked by the list.
        const isChosen = event.currentTarget.getAttribute('aria-activedescendant')
        if (event.key === 'Enter' && !isChosen) submit()
      }}
    />
  )
}

/** For what a hand scanner has read. */
export function pickByCode(products: ListedProduct[], code: string, pick: (bundle: ProductBundle) => void): void {
  const bundle = findByCode(products, code)
  if (bundle) return pick(bundle)
  // What is typed next is meant for this article, not for the one before.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  sayNothingFits(code)
}

/** An article that is new to the shop, or was switched off, is seen to over the page, which is found again as it was. */
export async function sayNothingFits(text: string): Promise<void> {
  const isReading = !useCatalogue.getState().isComplete
  const nothing = isReading ? 'Les articles se chargent encore, recommencez :' : 'Aucun article ne correspond à'
  const message = `${nothing} «\u00a0${text}\u00a0»`
  const mayCreate = isRouteVisible('/products/create', useAuth.getState().permissions)
  if (isReading || !mayCreate) return showAppSnack(message, { tone: 'warn' })
  const { product } = (await host.catalogue.findProductByCode(text).catch(() => undefined)) ?? {}
  if (product && !product.isActive) {
    const open = () => openPage(`/products/${product.id}/edit`)
    return showToast(`${product.name} est désactivé`, { tone: 'warn', actionLabel: 'Ouvrir sa fiche', action: open })
  }
  const code = normalizeScanCode(text)
  const known = new URLSearchParams(/^\d+$/.test(code) ? { barcode: code } : {})
  if (location.pathname === '/purchases/new') known.set('received', 'true')
  const create = () => openPage(`/products/create?${known}`)
  showToast(message, { tone: 'warn', actionLabel: "Créer l'article", action: create })
}
