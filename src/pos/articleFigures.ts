import { medicineSummaryLine, type ProductBundle } from '../catalog/ProductBundle'
import { StorageCondition } from '../catalog/StorageCondition'
import { stockLevel } from '../catalog/stockLevel'
import { formatMonth, formatQuantity } from '../common/format'
import { quantityTolerance } from '../common/quantities'
import { noticeDays } from '../stock/expiry'
import { lotTitle } from '../stock/lotLabel'

/** Molecule, strength and form of a medicine; of other goods their category. */
export function articleSubtitle({ pharmacy: { medicine }, category }: ProductBundle): string {
  return (medicine && medicineSummaryLine(medicine)) || (category?.name ?? '')
}

/** Without what has expired: "9 Bte". */
export function shownStock({ stockQuantity, unit, pharmacy }: ProductBundle): string {
  const usable = formatQuantity(Math.max(0, stockQuantity - pharmacy.expiredLotQuantity))
  return unit ? `${usable} ${unit.symbol}` : usable
}

/** Nothing is left but expired goods. */
export function isAllExpired({ product, stockQuantity, openableUnits, pharmacy }: ProductBundle): boolean {
  const expired = pharmacy.expiredLotQuantity
  return product.tracksBatches && expired > 0 && openableUnits <= 0 && stockQuantity - expired <= quantityTolerance
}

/** "Lot A12 · 03/2027": the one to sell first. */
export function lotToSell({ pharmacy: { nearestLot } }: ProductBundle): string {
  if (!nearestLot) return ''
  const { expiryDate } = nearestLot
  return [lotTitle(nearestLot), expiryDate && formatMonth(expiryDate)].filter(Boolean).join(' · ')
}

export function isLotEnding({ pharmacy: { nearestLot } }: ProductBundle, now = new Date()): boolean {
  if (!nearestLot?.expiryDate) return false
  return Math.floor((nearestLot.expiryDate.getTime() - now.getTime()) / 86_400_000) <= noticeDays
}

/** How a medicine that must stay cold is kept. */
export function coldStorage({ pharmacy: { medicine } }: ProductBundle): string | undefined {
  const storage = medicine?.storage
  return storage === 'cold' || storage === 'frozen' ? StorageCondition[storage] : undefined
}

export const isOutOfStock = (bundle: ProductBundle) => stockLevel(bundle) === 'out'
