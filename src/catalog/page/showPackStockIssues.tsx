import { PackageX } from 'lucide-react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showNoticeDialog } from '../../ui/showNoticeDialog'

/** Says which units neither the shelf nor the boxes can cover. */
export function showPackStockIssues(texts: string[]): Promise<void> {
  return showNoticeDialog({
    title: "Stock insuffisant à l'unité",
    icon: <OvIconBadge icon={PackageX} hue="officine" tone="warn" size={52} />,
    texts,
    'data-testid': 'pack-ok',
  })
}
