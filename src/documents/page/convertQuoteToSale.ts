/*
 * Turns a stored quote into the cart of the till and then leads on to the till's page. An open
 * dining order is left first, then the user is asked about a cart that has items, and only then
 * does the host convert the quote.
 */
import { emptyCart } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { leaveOpenDiningOrder } from '../../cart/page/diningOrder'
import { addProduct, setCart, setCustomer, setDiscount, setNotes, useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { fromHere, go } from '../../ui/navigation'
import { showChoiceDialog } from '../../ui/showChoiceDialog'

/** Fills a new cart with the quote, unless the user keeps the one there is. */
export async function convertQuoteToSale(id: number): Promise<void> {
  const leadOn = fromHere()
  await leaveOpenDiningOrder()
  if (useCart.getState().items.length > 0 && !(await replacesCart())) return
  await inTurn(async () => {
    const key = crypto.randomUUID()
    // The cart gets the same key as the conversion. The host's answer is awaited before fillCart
    // runs, so a failed conversion leaves the present cart as it is.
    fillCart(key, await host.quotes.convert(id, key))
    leadOn(() => go('/pos'))
  })
}

function fillCart(key: string, { details, articles }: Awaited<ReturnType<typeof host.quotes.convert>>): void {
  const { quote, items, customer } = details
  // Comes first, since it replaces the whole cart: a customer, discount or note set earlier would
  // be lost.
  setCart(emptyCart(key))
  for (const [index, { id, productId, description, quantity, unitPrice, taxRate }] of items.entries()) {
    // Articles are matched to quote lines by position, so both lists must have the same order and
    // length.
    const article = articles[index]!
    // The quote's own description is used where the article isn't the line's product, as with a
    // free line, whose productId is null.
    const productName = article.product.id === productId ? undefined : description
    addProduct(article, { productName, quantity, unitPrice, taxRate, quoteItemId: id })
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
