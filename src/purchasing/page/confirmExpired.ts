import { startOfDay } from '../../common/days'
import { lotStatusLabel } from '../../stock/lotLabel'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import type { ReceptionLineDraft } from './receptionLines'

/** Asks while the driver is there to take expired goods back, and before last year's figure keeps good ones from being sold. */
export async function confirmExpired(lines: ReceptionLineDraft[]): Promise<boolean> {
  const expired = lines.flatMap(({ bundle, expiryDate }) =>
    expiryDate && expiryDate < startOfDay(new Date())
      ? [`${bundle.product.name} : ${lotStatusLabel({ expiryDate }).label}`]
      : [],
  )
  if (expired.length === 0) return true
  return showConfirmDialog({
    title: 'Recevoir des articles périmés ?',
    message: expired.join('\n'),
    confirm: 'Enregistrer quand même',
    danger: true,
  })
}
