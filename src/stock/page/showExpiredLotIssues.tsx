/*
 * Turns the stock issues of a sale into one dialog with a text for each article. The promise is
 * that of the dialog.
 */
import { CalendarX2 } from 'lucide-react'
import { formatDate, formatQuantity, plural } from '../../common/format'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showNoticeDialog } from '../../ui/showNoticeDialog'
import type { ExpiredStockIssue } from '../host/LotService'

/** Says which articles could only be served out of expired lots. */
export function showExpiredLotIssues(issues: ExpiredStockIssue[]): Promise<void> {
  const many = plural(issues.length)
  return showNoticeDialog({
    title: `Article${many} périmé${many}`,
    icon: <OvIconBadge icon={CalendarX2} hue="officine" tone="err" size={52} />,
    texts: issues.map(issueText),
    advice: 'Retirez les lots périmés du rayon et du stock dans Produits › Péremptions.',
    'data-testid': 'expired-ok',
  })
}

/**
 * With 3 usable and 5 requested, the text gives both quantities. With nothing usable it names the
 * first expired lot instead, and leaves out the number or the date when the lot has none.
 */
function issueText({ productName, requested, summary }: ExpiredStockIssue): string {
  const { usable, firstExpiredLot } = summary
  if (usable > 0) {
    return `« ${productName} » : il n'en reste que ${formatQuantity(usable)} à vendre pour ${formatQuantity(requested)} au panier. Le reste du stock est périmé.`
  }
  const lot = firstExpiredLot?.batchNumber ? ` (lot ${firstExpiredLot.batchNumber})` : ''
  const date = firstExpiredLot?.expiryDate ? `, date limite ${formatDate(firstExpiredLot.expiryDate)}` : ''
  return `Le stock restant de « ${productName} » est périmé${lot}${date}.`
}
