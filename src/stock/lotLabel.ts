/*
 * Turns the number and expiry date of a lot into the French texts shown for it, with a tone that
 * tells how pressing the date is.
 */
import { daysBetween } from '../common/days'
import { formatDate } from '../common/format'
import type { ProductBatch } from '../data/db/tables'
import type { OvTone } from '../ui/tokens'
import { noticeDays } from './expiry'

export function lotTitle({ batchNumber }: Pick<ProductBatch, 'batchNumber'>): string {
  return batchNumber ? `Lot ${batchNumber}` : 'Lot sans numéro'
}

/** What the date of a lot means today. */
export function lotStatusLabel(
  { expiryDate }: Pick<ProductBatch, 'expiryDate'>,
  today = new Date(),
): { label: string; tone: OvTone } {
  if (!expiryDate) return { label: 'Sans date', tone: 'neutral' }
  const days = daysBetween(today, expiryDate)
  const date = formatDate(expiryDate)
  // The order of the cases matters: a negative count is also within the notice and would read as a
  // warning. The sign is turned, so -1 shows as 1 day.
  if (days < 0) return { label: `Périmé depuis ${-days} j (${date})`, tone: 'err' }
  if (days === 0) return { label: "Périme aujourd'hui", tone: 'err' }
  if (days <= noticeDays) return { label: `Périme dans ${days} j (${date})`, tone: 'warn' }
  return { label: `Périme le ${date}`, tone: 'ok' }
}
