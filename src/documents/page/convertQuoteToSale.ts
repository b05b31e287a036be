import { emptyCart } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { leaveOpenDiningOrder } from '../../cart/page/diningOrder'
import { addProduct, setCart, setCustomer, setDiscount, setNotes, useCart } from '../../cart/page/useCart'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { host } from '../../link/page/host'
import { isRefused, Refused } from '../../link/Refused'
import { fromHere, go } from '../../ui/navigation'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { QuoteDetails } from '../Quote'

/**
 * How many lines the till can't sell: they have no article. None when the user kept the cart as it was. The cart is
 * filled before the quote counts as sold: no lost answer can leave it without a sale.
 */
export async function convertQuoteToSale(id: number): Promise<number | undefined> {
  const leadOn = fromHere()
  await leaveOpenDiningOrder()
  if (useCart.getState().items.length > 0 && !(await replacesCart())) return undefined
  const details = await host.quotes.loadQuote(id)
  if (!details) throw new Refused('Devis introuvable')
  const bundles = await Promise.all(
    details.items.map(({ productId }) =>
      productId === null ? undefined : host.catalogue.loadProductBundle(productId),
    ),
  )
  return inTurn(async () => {
    const key = crypto.randomUUID()
    const before = useCart.getState()
    fillCart(key, details, bundles)
    try {
      await host.quotes.convert(id, key)
    } catch (error) {
      if (isRefused(error)) setCart(before)
      throw error
    }
    leadOn(() => go('/pos'))
    return bundles.filter(bundle => !bundle).length
  })
}

function fillCart(
  key: string,
  { quote, items, customer }: QuoteDetails,
  bundles: (ProductBundle | null | undefined)[],
) {
  setCart(emptyCart(key))
  for (const [index, { quantity, unitPrice }] of items.entries()) {
    const bundle = bundles[index]
    if (bundle) addProduct(bundle, { quantity, unitPrice })
  }
  if (customer) setCustomer(customer)
  if (quote.discountAmount > 0) setDiscount({ amount: quote.discountAmount })
  setNotes(`Devis ${quote.reference}`)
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
