import { formatQuantity, plural } from '../common/format'

/** How many products the web catalogue has created here, and how many it has updated. */
export interface CatalogPullCounts {
  added: number
  updated: number
}

/** The restocks that the shop's portal has sent, and what they have put into the stock. */
export interface RestockPullResult {
  references: string[]
  /** Articles, not units. */
  appliedCount: number
  totalQuantity: number
}

/** "2 produits ajoutés et 1 mis à jour depuis le portail web" */
export function importSummary({ added, updated }: CatalogPullCounts): string {
  const parts = []
  if (added > 0) parts.push(`${added} produit${plural(added)} ajouté${plural(added)}`)
  if (updated > 0) parts.push(`${updated}${added > 0 ? '' : ` produit${plural(updated)}`} mis à jour`)
  return `${parts.join(' et ')} depuis le portail web`
}

/** "Réapprovisionnement R-12 reçu : 3 produits, +40 ajoutés au stock" */
export function restockSummary({ references, appliedCount, totalQuantity }: RestockPullResult): string {
  const several = plural(references.length)
  const units = `+${formatQuantity(totalQuantity)} ajouté${plural(totalQuantity)} au stock`
  return `Réapprovisionnement${several} ${references.join(', ')} reçu${several} : ${appliedCount} produit${plural(appliedCount)}, ${units}`
}
