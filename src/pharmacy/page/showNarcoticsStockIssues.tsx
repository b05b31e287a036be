/*
 * Shows the given texts in a single notice dialog about narcotics short in stock, and hands back
 * that dialog's promise for awaiting.
 */
import { ShieldAlert } from 'lucide-react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showNoticeDialog } from '../../ui/showNoticeDialog'

export function showNarcoticsStockIssues(texts: string[]): Promise<void> {
  return showNoticeDialog({
    title: 'Stupéfiant en quantité insuffisante',
    icon: <OvIconBadge icon={ShieldAlert} hue="officine" tone="err" size={52} />,
    texts,
    'data-testid': 'narcotic-ok',
  })
}
