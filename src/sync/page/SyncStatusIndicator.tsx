/*
 * Shows the sync status as a compact pill that starts a sync when pressed, with either a label or
 * an icon for the status. The tooltip names the status in both forms, so the icon alone doesn't
 * lose it.
 */
import { host } from '../../link/page/host'
import { Icon } from '../../ui/Icon'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvStatusPill } from '../../ui/OvStatusPill'
import { lastSyncText, syncStatusLabel, syncTone } from '../SyncState'
import { syncIcons } from './syncIcons'
import { useSyncState } from './useSyncState'

/** In the bars of pages that have little room. */
export function SyncStatusIndicator({ showLabel }: { showLabel: boolean }) {
  const state = useSyncState()
  if (!state) return null
  const { status, lastSyncAt, pendingCount } = state
  const busy = status === 'syncing'
  const label = syncStatusLabel[status]
  // The badge is hidden during a sync, but the tooltip goes on counting: with 3 entries waiting it
  // still says "3 en attente".
  const waiting = pendingCount > 0 && !busy
  return (
    <OvStatusPill
      tone={syncTone(state)}
      label={showLabel ? label : undefined}
      tooltip={[label, lastSyncText(lastSyncAt), pendingCount > 0 && `${pendingCount} en attente`]
        .filter(Boolean)
        .join('\n')}
      busy={busy}
      mark={showLabel ? undefined : <Icon icon={syncIcons[status]} size={16} />}
      count={waiting && <OvCountBadge count={pendingCount} tone="warn" compact />}
      action={() => host.sync.syncNow()}
    />
  )
}
