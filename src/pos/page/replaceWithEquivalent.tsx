/*
 * Offers the equivalents of an article and swaps the chosen one into the cart. The choice is made
 * inside addToCart's callback, so the answer and the old line are kept in outer variables for the
 * steps after it.
 */
import type { CartLine } from '../../cart/Cart'
import { addToCart } from '../../cart/page/addToCart'
import { removeLine, useCart } from '../../cart/page/useCart'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { host } from '../../link/page/host'
import { EquivalentsSheet } from '../../pharmacy/page/EquivalentsSheet'
import type { SubstituteChoice } from '../../pharmacy/SubstituteChoice'
import { showDialog } from '../../ui/showDialog'
import { noteMissing } from './noteMissing'

/** Sells another medicine of the same molecule in place of this one, or notes that this one is missing. */
export async function replaceWithEquivalent(asked: ProductBundle): Promise<void> {
  const { product } = asked
  let answer: SubstituteChoice | 'missing' | undefined
  let replaced: CartLine | undefined
  const isAdded = await addToCart(async () => {
    const choices = await host.equivalents.findEquivalents(product.id)
    answer = await showDialog<SubstituteChoice | 'missing'>(close => (
      <EquivalentsSheet asked={asked} choices={choices} close={close} />
    ))
    if (!answer || answer === 'missing') return undefined
    // Read after the dialog has closed, to take the cart as it is then. Three boxes asked for
    // become three of the substitute; an article not in the cart gives 1.
    replaced = useCart.getState().items.find(line => line.productId === product.id)
    return { bundle: answer.bundle, quantity: replaced?.quantity ?? 1, notes: `Remplace ${product.name}` }
  })
  // The old line goes only once the substitute is in, so an addition that doesn't happen leaves
  // the cart unchanged.
  if (isAdded && replaced) removeLine(replaced)
  if (answer === 'missing') await noteMissing(product)
}
