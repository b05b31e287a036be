import { ClipboardCheck } from 'lucide-react'
import { OvChip } from '../../ui/OvChip'

/** On a product that isn't sold before somebody has named its list. */
export const ReviewPendingChip = () => <OvChip label="À vérifier" tone="warn" icon={ClipboardCheck} />
