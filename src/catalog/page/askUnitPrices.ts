/*
 * Works out which sale units would change with the price of their box, shows old and new prices,
 * and asks whether to apply them.
 */
import { formatUnitPrice } from '../../common/format'
import { host } from '../../link/page/host'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { unitPriceChanges } from '../unitPrices'

/**
 * Asks whether the sale units follow the new price of their box. Answers their new prices, by product; nothing when the
 * user thought better of saving.
 */
export async function askUnitPrices(
  boxId: number,
  boxPrice: number,
  newBoxPrice: number,
): Promise<Map<number, number> | undefined> {
  // A price of 0 on either side gives no proportion to follow, so nothing is asked and the units
  // aren't loaded.
  const hasChanged = boxPrice > 0 && newBoxPrice > 0 && newBoxPrice !== boxPrice
  const units = hasChanged ? unitPriceChanges(await host.packs.saleUnitsOf(boxId), boxPrice, newBoxPrice) : []
  if (units.length === 0) return new Map()
  const change = (label: string, newPrice: number, price: number) =>
    `${label} : ${formatUnitPrice(newPrice)} au lieu de ${formatUnitPrice(price)}`
  const isFollowed = await showChoiceDialog(
    `${newBoxPrice > boxPrice ? 'Augmenter' : 'Baisser'} aussi le prix à l’unité ?`,
    [
      { label: 'Non', variant: 'ghost', answer: false },
      { label: 'Oui', answer: true },
    ],
    [
      change('L’article entier', newBoxPrice, boxPrice),
      ...units.map(({ label, newPrice, price }) => change(label, newPrice, price)),
    ].join('\n'),
  )
  // Closing the dialog without an answer stops the saving; "Non" gives an empty map, and the
  // saving goes on with the unit prices unchanged.
  if (isFollowed === undefined) return undefined
  return new Map(isFollowed ? units.map(({ productId, newPrice }) => [productId, newPrice]) : [])
}
