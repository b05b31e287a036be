/*
 * Gives each status of an inventory the label, tone and icon it is shown with.
 */
import { CircleCheck, CircleX, ClipboardList, type LucideIcon, PencilLine, ScanBarcode } from 'lucide-react'
import type { Inventory } from '../../data/db/tables'
import type { OvTone } from '../../ui/tokens'

interface StatusLook {
  label: string
  tone: OvTone
  icon: LucideIcon
}

/**
 * The Record type makes a new status a compile error until it has its look here.
 */
const looks: Record<Inventory['status'], StatusLook> = {
  draft: { label: 'Brouillon', tone: 'neutral', icon: PencilLine },
  in_progress: { label: 'En cours', tone: 'info', icon: ScanBarcode },
  completed: { label: 'Terminé', tone: 'ok', icon: CircleCheck },
  cancelled: { label: 'Annulé', tone: 'err', icon: CircleX },
}

/**
 * A status outside the type, possible only at run time, is shown by its raw text.
 */
export function inventoryStatus(status: Inventory['status']): StatusLook {
  return looks[status] ?? { label: status, tone: 'neutral', icon: ClipboardList }
}
