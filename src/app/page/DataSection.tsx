/*
 * Draws the settings group for this device's data: links to synchronisation and backups, and the
 * emptying of the till. Only the first tile changes, with the sync state turned into words and a
 * tone by `describeSync`.
 */
import { DatabaseBackup, Trash2 } from 'lucide-react'
import { SettingsGroup } from '../../settings/page/SettingsGroup'
import { SettingsLinkTile } from '../../settings/page/SettingsLinkTile'
import { syncIcons } from '../../sync/page/syncIcons'
import { useSyncState } from '../../sync/page/useSyncState'
import type { SyncState } from '../../sync/SyncState'
import { emptyTill } from '../../till/page/emptyTill'
import { openPage } from '../../ui/navigation'
import type { OvTone } from '../../ui/tokens'

export function DataSection() {
  // Without a state the tile takes the offline icon and says that no server is configured.
  const sync = useSyncState()
  return (
    <SettingsGroup>
      <SettingsLinkTile
        icon={syncIcons[sync?.status ?? 'offline']}
        title="Synchronisation"
        {...(sync ? describeSync(sync) : { subtitle: "Aucun serveur n'est configuré" })}
        action={() => openPage('/sync-settings')}
      />
      <SettingsLinkTile
        icon={DatabaseBackup}
        title="Sauvegardes"
        subtitle="Sauvegarder ou restaurer les données de cet appareil"
        action={() => openPage('/backup')}
      />
      <SettingsLinkTile
        icon={Trash2}
        tone="err"
        title="Vider cette caisse"
        subtitle="Repartir d’une caisse vide, par exemple pour une autre pharmacie"
        action={emptyTill}
      />
    </SettingsGroup>
  )
}

function describeSync({ status, pendingCount }: SyncState): { subtitle: string; tone?: OvTone } {
  // Also tells the lines below whether anything waits: it is undefined when nothing does.
  const tone = pendingCount > 0 ? 'warn' : undefined
  const waiting = `${pendingCount} modification(s) en attente`
  if (status === 'syncing') return { subtitle: 'Synchronisation en cours…', tone }
  // A failure is shown as an error even when nothing waits, and leaves the count out.
  if (status === 'failed') return { subtitle: 'Erreur lors de la dernière synchronisation', tone: 'err' }
  // With 3 changes waiting this gives « Hors ligne · 3 modification(s) en attente » and a warning
  // tone; with none, « Hors ligne » and no tone.
  if (status === 'offline') return { subtitle: tone ? `Hors ligne · ${waiting}` : 'Hors ligne', tone }
  return { subtitle: tone ? `${waiting} d'envoi` : 'À jour', tone }
}
