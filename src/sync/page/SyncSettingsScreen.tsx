/*
 * Draws the settings page of the sync, from a query whose state is handed down to the sections as
 * a prop. Without a server address there is only an explanation; with one come the status, the
 * configuration, the actions and, on request, the technical details. Changes go to the host or to
 * the helpers for sending data, and the sections draw their figures from the state they are given.
 * The two actions with a confirmation here do nothing until the user agrees.
 */
import { ChevronDown, ChevronUp, DatabaseBackup, Info, RefreshCw, Server, Timer, Trash2, Upload } from 'lucide-react'
import { useState } from 'react'
import { formatCount } from '../../common/format'
import { host } from '../../link/page/host'
import { SettingsGroup } from '../../settings/page/SettingsGroup'
import { SettingsHueScope } from '../../settings/page/SettingsHueScope'
import { SettingsLinkTile } from '../../settings/page/SettingsLinkTile'
import { SettingsRow } from '../../settings/page/SettingsRow'
import { SettingsSwitchTile } from '../../settings/page/SettingsSwitchTile'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import type { SyncState } from '../SyncState'
import { fullSync } from './fullSync'
import { SyncStatusPanel } from './SyncStatusPanel'
import { SyncTechnicalDetails } from './SyncTechnicalDetails'
import { usePushAllData } from './usePushAllData'
import { useSyncQuery } from './useSyncState'

/**
 * An empty address counts like a missing one. The settings are mounted only once an address is
 * there, so the parts below needn't handle its absence.
 */
export function SyncSettingsScreen() {
  return (
    <OvPageScaffold title="Synchronisation" backRoute="/settings">
      <OvLoaded query={useSyncQuery()} failure="Impossible de charger la synchronisation">
        {state =>
          state.serverBaseUrl ? (
            <SyncSettings state={state} />
          ) : (
            <OvEmptyState
              pattern="centre"
              title="Aucun serveur n'est configuré"
              text="Les données restent sur cette caisse, qui vend comme d'habitude."
            />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

function SyncSettings({ state }: { state: SyncState }) {
  // The default only satisfies the type, as the screen doesn't mount this without an address.
  const { serverBaseUrl = '', autoSyncEnabled } = state
  // Kept in this component alone, so the details are folded again whenever the page is opened
  // anew.
  const [showDetails, setShowDetails] = useState(false)
  return (
    <SettingsHueScope value="sky">
      <div className="mx-auto flex max-w-190 flex-col gap-5 p-3 pb-6">
        <SyncStatusPanel state={state} />
        <SettingsGroup title="Configuration">
          <SettingsLinkTile
            icon={Server}
            title="Serveur de synchronisation"
            subtitle={serverBaseUrl}
            action={() => showServer(serverBaseUrl)}
          />
          <SettingsSwitchTile
            icon={Timer}
            title="Synchronisation automatique"
            subtitle="Toutes les 5 minutes"
            value={autoSyncEnabled}
            onChange={enabled => host.sync.setAutoSync(enabled)}
          />
        </SettingsGroup>
        <SyncActions state={state} />
        <SettingsGroup title="Informations techniques">
          <SettingsRow
            icon={Info}
            title="Afficher les détails"
            subtitle={`${showDetails ? 'Masquer' : 'Afficher'} les informations avancées`}
            trailing={<Icon icon={showDetails ? ChevronUp : ChevronDown} className="text-muted" />}
            action={() => setShowDetails(!showDetails)}
          />
        </SettingsGroup>
        {showDetails && <SyncTechnicalDetails state={state} />}
      </div>
    </SettingsHueScope>
  )
}

/**
 * Two kinds of work are told apart here. A running sync marks the first tile as busy and disables
 * the full sync, while sending the existing data has its own progress and marks only its own tile.
 * Emptying the queue depends on neither: it is disabled just when nothing is waiting.
 */
function SyncActions({ state }: { state: SyncState }) {
  const busy = state.status === 'syncing'
  // An undefined progress stands for no sending under way. Any text, even an empty one, marks the
  // tile as busy and takes the place of its usual subtitle.
  const { pushAllData, progress } = usePushAllData(state)
  return (
    <SettingsGroup title="Actions">
      <SettingsLinkTile
        icon={RefreshCw}
        title="Synchroniser maintenant"
        subtitle="Envoie et reçoit les données"
        busy={busy}
        action={() => host.sync.syncNow()}
      />
      <SettingsLinkTile
        icon={Upload}
        title="Envoyer données existantes"
        subtitle={progress ?? 'Pousse toutes les données locales vers le serveur'}
        busy={progress !== undefined}
        action={pushAllData}
      />
      <SettingsLinkTile
        icon={DatabaseBackup}
        title="Synchronisation complète"
        disabled={busy}
        action={confirmFullSync}
      />
      <SettingsLinkTile
        icon={Trash2}
        title="Vider la file d'attente"
        subtitle={`${formatCount(state.pendingCount)} éléments en attente`}
        tone="err"
        disabled={state.pendingCount === 0}
        action={clearQueue}
      />
    </SettingsGroup>
  )
}

/**
 * Only shows the address; there is no field to change it. The header and the button share the same
 * close function, and the text is left selectable so that it can be copied, and breaks anywhere so
 * that a long address stays within the dialog.
 */
function showServer(url: string): void {
  showDialog(close => (
    <OvDialog
      title="Serveur de synchronisation"
      onClose={close}
      actions={<OvButton label="Fermer" variant="ghost" action={close} />}
    >
      <p>L'adresse du serveur fait partie de la configuration de l'application.</p>
      <p className="mt-3 rounded-xl border border-card bg-fill px-3 py-2.5 font-mono text-[12.5px] break-all text-strong select-text">
        {url}
      </p>
    </OvDialog>
  ))
}

/**
 * Asks first because the whole content of the till is sent again, which can take minutes. The tile
 * passes this function directly as its action, so nothing waits for its result here.
 */
async function confirmFullSync(): Promise<void> {
  const isSure = await showConfirmDialog({
    title: 'Synchronisation complète',
    message:
      'Cette opération renvoie au portail toutes les données de cette caisse (ventes, produits, clients…). Utile si le portail affiche des chiffres incomplets. Cela peut prendre quelques minutes.',
    confirm: 'Démarrer',
  })
  // Whatever feedback there is during or after the work has to come from fullSync, as nothing
  // follows it here.
  if (isSure) await fullSync()
}

/**
 * Entries dropped here are not sent later, hence the dialog in its danger form. The count on the
 * tile comes from the state, so this function doesn't touch it.
 */
async function clearQueue(): Promise<void> {
  const isSure = await showConfirmDialog({
    title: "Vider la file d'attente",
    message:
      'Attention ! Les données en attente de synchronisation seront perdues et ne seront pas envoyées au serveur.\n\nÊtes-vous sûr de vouloir continuer ?',
    confirm: 'Vider',
    confirmIcon: Trash2,
    danger: true,
  })
  // Cancelling leaves the queue as it was and shows no message.
  if (!isSure) return
  // Awaited so that the message appears only once the host has answered; if the call fails, the
  // line after it isn't reached.
  await host.sync.clearQueue()
  showAppSnack("File d'attente vidée")
}
