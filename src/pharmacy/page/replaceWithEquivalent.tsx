import type { CartLine } from '../../cart/Cart'
import { addToCart } from '../../cart/page/addToCart'
import { noteMissing } from '../../cart/page/noteMissing'
import { removeLine, useCart } from '../../cart/page/useCart'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { host } from '../../link/page/host'
import { showDialog } from '../../ui/showDialog'
import type { SubstituteChoice } from '../SubstituteChoice'
import { EquivalentsSheet } from './EquivalentsSheet'

/**
 * Sells another medicine of the same molecule in place of this one, or notes that this one is missing. Answers whether
 * one has been added to the cart.
 */
export async function replaceWithEquivalent(asked: ProductBundle, quantity = 1): Promise<boolean> {
  const { product } = asked
  let answer: SubstituteChoice | 'missing' | undefined
  let replaced: CartLine | undefined
  const isAdded = await addToCart(async () => {
    const choices = await host.equivalents.findEquivalents(product.id)
    answer = await showDialog<SubstituteChoice | 'missing'>(close => (
      <EquivalentsSheet asked={asked} choices={choices} close={close} />
    ))
    if (!answer || answer === 'missing') return undefined
    replaced = useCart.getState().items.find(line => line.productId === product.id)
    return { bundle: answer.bundle, quantity: replaced?.quantity ?? quantity, notes: `Remplace ${product.name}` }
  })
  if (isAdded && replaced) removeLine(replaced)
  if (answer === 'missing') await noteMissing(product)
  return isAdded
}
