import { formatCount, plural } from '../../common/format'
import type { Product } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { showToast } from '../../ui/showToast'

export async function deleteProduct({ id, name }: Pick<Product, 'id' | 'name'>): Promise<void> {
  const title = 'Supprimer le produit'
  const message = `${name}\n\nÊtes-vous sûr de vouloir supprimer ce produit ?`
  if (await confirmRemoval({ title, message })) await deleteProducts([id])
}

/** True once they are deleted. */
export async function deleteSelectedProducts(ids: number[]): Promise<boolean> {
  const title = `Supprimer ${formatCount(ids.length)} produit${plural(ids.length)}`
  const message = 'Les produits sélectionnés ne seront plus proposés à la vente.'
  return (await confirmRemoval({ title, message })) && deleteProducts(ids)
}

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
