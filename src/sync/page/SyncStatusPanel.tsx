/*
 * Draws the sync state it is handed as one card: status and last sync on top, then the waiting
 * count and the connection, then a message if there is one. The status picks the icon, the chip's
 * label and the connection tile, and holds the buttons back during a sync. No sync state is kept
 * here: the buttons call the host, directly or through fullSync, and their effect shows once a new
 * state is passed in.
 */
import { CircleAlert, Clock, RefreshCw, Wifi, WifiOff } from 'lucide-react'
import { formatCount } from '../../common/format'
import { host } from '../../link/page/host'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { useClock } from '../../ui/useClock'
import { lastSyncText, type SyncState, syncStatusLabel, syncTone } from '../SyncState'
import { fullSync } from './fullSync'
import { StatusTile } from './StatusTile'
import { syncIcons } from './syncIcons'

export function SyncStatusPanel({ state }: { state: SyncState }) {
  const { status, lastSyncAt, pendingCount, message } = state
  const lastSync = useClock(() => lastSyncText(lastSyncAt))
  const tone = syncTone(state)
  // One flag for both buttons, so that a full sync can't be started from here on top of a sync
  // that is still running.
  const busy = status === 'syncing'
  // Only this status counts as having no connection: a sync that has failed still reads "En
  // ligne".
  const isOffline = status === 'offline'
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <div className="flex items-center gap-3.5">
        <OvIconBadge icon={syncIcons[status]} hue="sky" tone={tone} size={44} />
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
            <h2 className="display-17">Synchronisation</h2>
            <OvChip label={syncStatusLabel[status]} tone={tone} />
          </div>
          <p className="body-12.5 text-secondary">{lastSync}</p>
        </div>
        <OvButton label="Synchroniser" size="small" icon={RefreshCw} busy={busy} action={() => host.sync.syncNow()} />
      </div>
      <div className="flex gap-4 border-t border-card pt-4">
        <StatusTile
          icon={Clock}
          label="En attente"
          value={formatCount(pendingCount)}
          tone={pendingCount > 0 ? 'warn' : 'neutral'}
        />
        <StatusTile
          icon={isOffline ? WifiOff : Wifi}
          label="Connexion"
          value={isOffline ? 'Hors ligne' : 'En ligne'}
          tone={isOffline ? 'warn' : 'ok'}
        />
      </div>
      {message && <OvCallout icon={CircleAlert} tone="err" title={message} />}
      <OvButton label="Synchronisation complète" variant="secondary" expand disabled={busy} action={fullSync} />
    </OvSectionCard>
  )
}
