import { useRef } from 'react'
import { formatQuantity, plural } from '../../common/format'
import { host } from '../../link/page/host'
import { useReadAhead } from '../../link/page/useReadAhead'
import { perhapsFound } from '../../stock/perhapsFound'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { type ReceptionLineDraft, readLine } from './receptionLines'

/**
 * Asks whether goods lay on the shelf when it was counted, before the stock has them twice; answers nothing when the user
 * thought better of it.
 */
export function useEarlierCounts(lines: ReceptionLineDraft[]): () => Promise<boolean | undefined> {
  const productIds = [...new Set(lines.map(({ bundle }) => bundle.product.id))]
  const readCounts = useReadAhead({
    queryKey: [['movements', 'inventoryLines', 'inventories'], 'latestCounts', productIds],
    queryFn: () => host.earlierCounts.latest(productIds),
  })
  /** Once the goods are in, and the answer was lost, nothing is in doubt any more: what was said stands. */
  const wereCounted = useRef(false)
  return async () => {
    const found = perhapsFound(lines.map(readLine), (await readCounts()) ?? [])
    if (found.length === 0) return wereCounted.current
    const answer = await askWhetherFound(found, lines)
    wereCounted.current = answer ?? false
    return answer
  }
}

function askWhetherFound(found: ReturnType<typeof perhapsFound>, lines: ReceptionLineDraft[]) {
  const names = new Map(lines.map(({ bundle: { product } }) => [product.id, product.name]))
  const articles = found.map(
    ({ productId, found, quantity }) =>
      `${names.get(productId)} : ${formatQuantity(found)} de plus au comptage, ${formatQuantity(quantity)} reçu${plural(quantity)}`,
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
