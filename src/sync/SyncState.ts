import { formatCount } from '../common/format'
import type { SyncedTable } from '../data/db/ownTables'
import type { OvTone } from '../ui/tokens'

export type SyncStatus = 'idle' | 'syncing' | 'success' | 'failed' | 'offline'

/** What the pages show of the exchange with the server. */
export interface SyncState {
  /** None: this till has no server, and sends nothing. */
  serverBaseUrl?: string
  status: SyncStatus
  lastSyncAt: Date | null
  pendingCount: number
  /** Why the last run failed. */
  message?: string
  autoSyncEnabled: boolean
  /** The table that a full re-send has come to. */
  resending?: { table: SyncedTable; waiting: number }
}

/** How one run has ended. */
export interface SyncResult {
  success: boolean
  message: string
}

export const syncStatusLabel: Record<SyncStatus, string> = {
  idle: 'Prêt',
  syncing: 'Synchronisation...',
  success: 'Synchronisé',
  failed: 'Erreur',
  offline: 'Hors ligne',
}

export function syncTone({ status, pendingCount }: SyncState): OvTone {
  if (status === 'syncing') return 'brand'
  if (status === 'offline') return 'warn'
  if (status === 'failed') return 'err'
  return pendingCount === 0 ? 'ok' : 'warn'
}

/** In the menus and the page header; `failure` is what each has room for. */
export function syncSummary({ status, pendingCount }: SyncState, failure: string): string {
  const waiting = pendingCount > 0 ? [`${formatCount(pendingCount)} en attente`] : []
  if (status === 'syncing') return 'Synchronisation…'
  if (status === 'offline') return ['Hors ligne', ...waiting].join(' · ')
  if (status === 'failed') return failure
  return waiting[0] ?? 'Synchronisé'
}

export function lastSyncText(lastSyncAt: Date | null, now = new Date()): string {
  if (!lastSyncAt) return 'Jamais synchronisé'
  const minutes = Math.trunc((now.getTime() - lastSyncAt.getTime()) / 60_000)
  if (minutes < 1) return "À l'instant"
  if (minutes < 60) return `Il y a ${minutes} min`
  const hours = Math.trunc(minutes / 60)
  if (hours < 24) return `Il y a ${hours}h`
  const days = Math.trunc(hours / 24)
  if (days < 7) return `Il y a ${days} jours`
  return `Le ${lastSyncAt.getDate()}/${lastSyncAt.getMonth() + 1}/${lastSyncAt.getFullYear()}`
}
