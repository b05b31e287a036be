/*
 * Deletes one product or a selection after a confirmation that also lists what is still in stock
 * or on order. Both ways in build their question with whatIsExpected and share deleteProducts,
 * which reports the outcome in a toast.
 */
import { formatCount, formatQuantity, plural } from '../../common/format'
import type { Product } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { showToast } from '../../ui/showToast'
import type { StillExpected } from '../host/ProductCalls'

export async function deleteProduct({ id, name }: Pick<Product, 'id' | 'name'>): Promise<void> {
  const title = 'Supprimer le produit'
  const message = `${name}\n\nÊtes-vous sûr de vouloir supprimer ce produit ?${await whatIsExpected([id])}`
  if (await confirmRemoval({ title, message })) await deleteProducts([id])
}

/** True once they are deleted. */
export async function deleteSelectedProducts(ids: number[]): Promise<boolean> {
  const title = `Supprimer ${formatCount(ids.length)} produit${plural(ids.length)}`
  const message = `Les produits sélectionnés ne seront plus proposés à la vente.${await whatIsExpected(ids)}`
  return (await confirmRemoval({ title, message })) && deleteProducts(ids)
}

/**
 * With 7 products expected, 5 are named and the last line counts 2 others.
 */
const mostNamed = 5

/** What would lie in the shop, or be delivered to it, without being found there any more. */
export async function whatIsExpected(ids: number[]): Promise<string> {
  // If this can't be read, the question is asked without the list rather than not at all.
  const expected = await host.products.stillExpected(ids).catch(() => [])
  if (expected.length === 0) return ''
  const others = expected.length - mostNamed
  const rest = others > 0 ? `\net ${formatCount(others)} autre${plural(others)}` : ''
  return `\n\n${expected.slice(0, mostNamed).map(expectedText).join('\n')}${rest}`
}

function expectedText({ name, stock, ordered }: StillExpected): string {
  // An amount that isn't above 0 becomes false and is filtered out below.
  const amounts = [
    stock > 0 && `${formatQuantity(stock)} en stock`,
    ordered > 0 && `${formatQuantity(ordered)} en commande`,
  ]
  return `${name} : ${amounts.filter(Boolean).join(', ')}`
}

/**
 * Never rejects on a failed deletion: it shows the message and answers false, by which the
 * selection is kept.
 */
async function deleteProducts(ids: number[]): Promise<boolean> {
  try {
    await host.products.deleteProducts(ids)
    showToast(ids.length > 1 ? `${formatCount(ids.length)} produits supprimés` : 'Produit supprimé', { tone: 'ok' })
    return true
  } catch (error) {
    showToast('Suppression impossible', { detail: (error as Error).message, tone: 'err' })
    return false
  }
}
