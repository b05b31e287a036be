import { emptyCart } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { leaveOpenDiningOrder } from '../../cart/page/diningOrder'
import { addProduct, setCart, setCustomer, setDiscount, setNotes, useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { go } from '../../ui/navigation'
import { showChoiceDialog } from '../../ui/showChoiceDialog'

/** How many lines the till can't sell: they have no article. None when the user kept the cart as it was. */
export async function convertQuoteToSale(id: number): Promise<number | undefined> {
  await leaveOpenDiningOrder()
  if (useCart.getState().items.length > 0 && !(await replacesCart())) return undefined
  const quote = await host.quotes.loadQuote(id)
  const bundles = await Promise.all(
    (quote?.items ?? []).map(({ productId }) =>
      productId === null ? undefined : host.catalogue.loadProductBundle(productId),
    ),
  )
  return inTurn(async () => {
    const key = crypto.randomUUID()
    const details = await host.quotes.convert(id, key)
    const { reference, discountAmount } = details.quote
    setCart(emptyCart(key))
    for (const [index, { quantity, unitPrice }] of details.items.entries()) {
      const bundle = bundles[index]
      if (bundle) addProduct(bundle, { quantity, unitPrice })
    }
    if (details.customer) setCustomer(details.customer)
    if (discountAmount > 0) setDiscount({ amount: discountAmount })
    setNotes(`Devis ${reference}`)
    go('/pos')
    return bundles.filter(bundle => !bundle).length
  })
}

const replacesCart = () =>
  showChoiceDialog(
    'Panier en cours',
    [
      { label: 'Annuler', variant: 'ghost' },
      { label: 'Remplacer', answer: true },
    ],
    'Le panier de la caisse contient déjà des articles. Les remplacer par ceux du devis ?',
  )
