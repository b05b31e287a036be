/*
 * Shows the sync summary with a coloured dot, as a button to the sync settings for users who may
 * see that route and as plain text for the others. The same tone decides the colour of the text
 * and of the dot, and whether the dot pulses.
 */
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { go } from '../../ui/navigation'
import { OvDot } from '../../ui/OvDot'
import { toneColorPair } from '../../ui/tokens'
import { syncSummary, syncTone } from '../SyncState'
import { useSyncState } from './useSyncState'

/** A line in the menus, which leads whoever may change the shop to its settings. */
export function SyncStatusChip() {
  const state = useSyncState()
  // Stays above the early return: the permission hook must run on each render, including those
  // without a state.
  const opens = isRouteVisible('/sync-settings', usePermissionSet())
  if (!state) return null
  // A span gets neither the type nor the click handler, as spreading false adds no props.
  const Line = opens ? 'button' : 'span'
  const tone = syncTone(state)
  const color = toneColorPair(tone)
  return (
    <Line
      {...(opens && { type: 'button', onClick: () => go('/sync-settings') })}
      className="flex max-w-full items-center gap-1.5 rounded-md py-px text-left body-11.5"
      style={{ color }}
    >
      <OvDot color={color} size={7} pulse={tone === 'ok'} />
      <span className="truncate">{syncSummary(state, 'Échec de la synchronisation')}</span>
    </Line>
  )
}
