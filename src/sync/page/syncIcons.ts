/*
 * Gives each sync status its icon; a new status won't compile without one.
 */
import { CloudCheck, CloudOff, type LucideIcon, RefreshCw } from 'lucide-react'
import type { SyncStatus } from '../SyncState'

export const syncIcons: Record<SyncStatus, LucideIcon> = {
  idle: CloudCheck,
  syncing: RefreshCw,
  success: CloudCheck,
  failed: CloudOff,
  offline: CloudOff,
}
