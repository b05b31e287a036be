import { formatQuantity, formatUnitPrice } from '../../common/format'
import { host } from '../../link/page/host'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { outpricedUnits } from '../unitPrices'

/**
 * Asks whether the sale units follow the new price of their box. Answers their new prices, by product; nothing when the
 * user thought better of saving.
 */
export async function askUnitPrices(
  boxId: number,
  boxPrice: number,
  newBoxPrice: number,
): Promise<Map<number, number> | undefined> {
  const hasChanged = boxPrice > 0 && newBoxPrice > 0 && newBoxPrice !== boxPrice
  const units = hasChanged ? outpricedUnits(await host.packs.saleUnitsOf(boxId), boxPrice, newBoxPrice) : []
  if (units.length === 0) return new Map()
  const lines = units.map(({ label, count, price, newPrice }) => {
    const all = `${formatUnitPrice(price * count)} les ${formatQuantity(count)}`
    return `${label} : ${formatUnitPrice(newPrice)} au lieu de ${formatUnitPrice(price)} (${all})`
  })
  const [verb, relation] = newBoxPrice > boxPrice ? ['Augmenter', 'moins'] : ['Baisser', 'nettement plus']
  const isFollowed = await showChoiceDialog(
    `${verb} aussi le prix à l’unité ?`,
    [
      { label: 'Non', variant: 'ghost', answer: false },
      { label: 'Oui', answer: true },
    ],
    [`À l’unité, l’article coûterait ${relation} cher qu’en entier.`, ...lines].join('\n'),
  )
  if (isFollowed === undefined) return undefined
  return new Map(isFollowed ? units.map(({ productId, newPrice }) => [productId, newPrice]) : [])
}
