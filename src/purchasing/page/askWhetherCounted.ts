import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { type ReceptionLineDraft, readLine } from './receptionLines'

/**
 * Goods may have lain on the shelf before they are entered: a count that has found them would have them in the stock twice.
 * Answers what was said `before` when nothing is in doubt, and nothing when the user thought better of it.
 */
export async function askWhetherCounted(lines: ReceptionLineDraft[], before: boolean): Promise<boolean | undefined> {
  const found = await host.earlierCounts.perhapsFound(lines.map(readLine))
  if (found.length === 0) return before
  const names = new Map(lines.map(({ bundle }) => [bundle.product.id, bundle.product.name]))
  const articles = found.map(
    ({ productId, found, quantity }) =>
      `${names.get(productId)} : ${formatQuantity(found)} de plus au comptage, ${formatQuantity(quantity)} reçus`,
  )
  return showChoiceDialog(
    'Déjà en rayon au dernier comptage ?',
    [
      { label: 'Non, arrivés après', variant: 'secondary', answer: false },
      { label: 'Oui, déjà comptés', answer: true, 'data-testid': 'purchase-were-counted' },
    ],
    `${articles.join('\n')}\n\nSi ces articles étaient déjà en rayon, le comptage les a trouvés : ils ne seront pas comptés deux fois.`,
  )
}
