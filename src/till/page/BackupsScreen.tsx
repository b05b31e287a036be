/*
 * Shows the backups that the host lists and lets the user create, export, import, restore, share
 * or delete them. Creating, exporting, importing and restoring go through one runner, which keeps
 * the outcome in the screen's state for the banner at the top. Sharing and deleting start from a
 * row's menu and leave that banner alone. The list and the disk space are separate queries whose
 * keys both begin with ['backups'], so that one prefix matches the two.
 */
import { useQuery } from '@tanstack/react-query'
import {
  CircleAlert,
  CircleCheck,
  DatabaseBackup,
  EllipsisVertical,
  FileArchive,
  Lightbulb,
  Plus,
  RotateCcw,
  Share2,
  Trash2,
  Upload,
} from 'lucide-react'
import { useState } from 'react'
import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMenu } from '../../ui/OvMenu'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { type BackupInfo, type BackupResult, beforeRestore, sizeText } from '../BackupInfo'
import { createBackup, exportBackup, importBackup, restoreBackup, shareBackup } from './backupActions'

export function BackupsScreen() {
  const backups = useQuery({ queryKey: [['backups'], 'list'], queryFn: () => host.backups.listBackups() })
  // Undefined means that there is no banner: before the first action, while one is running, and
  // after one that gave no result.
  const [result, setResult] = useState<BackupResult>()

  // Clears the old result first, so that the outcome of an earlier action does not stand there
  // while the next one runs. An action that resolves to undefined leaves the banner hidden. One
  // that fails can tell so in two ways: by a result with success false, which the banner shows, or
  // by throwing.
  async function run(action: () => Promise<BackupResult | undefined>) {
    setResult(undefined)
    try {
      setResult(await action())
    } catch (error) {
      // Caught here because the buttons and the restore entry hand over the promise without
      // handling a rejection themselves.
      showFailure(error)
    }
  }

  // The three buttons stand outside OvLoaded, so a backup can be created or imported even while
  // the list is loading or could not be read.
  return (
    <OvPageScaffold title="Sauvegardes" backRoute="/settings">
      <div className="mx-auto flex max-w-196 flex-col gap-4 p-3">
        {result && <ResultBanner result={result} close={() => setResult(undefined)} />}
        <OvSectionCard className="flex flex-col gap-4">
          <OvSectionHeading
            icon={DatabaseBackup}
            hue="sky"
            title="Sauvegarde des données"
            subtitle="Sauvegardez régulièrement vos données pour éviter toute perte."
            large
          />
          <div className="flex flex-wrap gap-2.5">
            <OvButton label="Créer une sauvegarde" icon={Plus} action={() => run(createBackup)} />
            <OvButton label="Exporter / Partager" icon={Share2} variant="secondary" action={() => run(exportBackup)} />
            <OvButton label="Importer un fichier" icon={Upload} variant="secondary" action={() => run(importBackup)} />
          </div>
        </OvSectionCard>
        <div className="flex flex-wrap items-baseline justify-between gap-x-4 px-1">
          <h2 className="display-15">Sauvegardes disponibles</h2>
          <TakenSpace />
        </div>
        <OvLoaded query={backups} failure="Impossible de lire les sauvegardes">
          {backups => <BackupList backups={backups} restore={backup => run(() => restoreBackup(backup))} />}
        </OvLoaded>
        <Advice />
      </div>
    </OvPageScaffold>
  )
}

/** One a day fills a disk in some years, and then nothing is sold. */
function TakenSpace() {
  // Drawn once the figures have arrived. If they cannot be read, the line is left out without a
  // message, and the list below does not depend on it.
  const { data } = useQuery({ queryKey: [['backups'], 'space'], queryFn: () => host.backups.space() })
  if (!data) return null
  const { taken, free } = data
  return (
    <p className="body-13 text-muted tabular-nums">
      {`${sizeText(taken)} en tout · ${sizeText(free)} libres sur le disque`}
    </p>
  )
}

/**
 * Shows a failed result as well as a good one; the message comes from the action and is used as
 * the title unchanged. Closing it resets the screen's result to undefined.
 */
function ResultBanner({ result: { success, message }, close }: { result: BackupResult; close: () => void }) {
  return (
    <OvCallout
      icon={success ? CircleCheck : CircleAlert}
      tone={success ? 'ok' : 'err'}
      title={message}
      trailing={<OvButton label="Fermer" variant="ghost" size="small" action={close} />}
      data-testid="backup-result"
    />
  )
}

interface BackupListProps {
  backups: BackupInfo[]
  /**
   * Gives the row nothing back: the outcome appears in the screen's banner.
   */
  restore: (backup: BackupInfo) => void
}

function BackupList({ backups, restore }: BackupListProps) {
  if (backups.length === 0) {
    return (
      <OvSectionCard>
        <OvEmptyState pattern="corner" title="Aucune sauvegarde" text="Créez votre première sauvegarde" />
      </OvSectionCard>
    )
  }
  // The file name serves as the key of a row, so it has to be unique within the list.
  return (
    <OvSectionCard spacing={0}>
      {backups.map(backup => (
        <BackupRow key={backup.fileName} backup={backup} restore={() => restore(backup)} />
      ))}
    </OvSectionCard>
  )
}

/**
 * A file name that starts with beforeRestore marks data that a restore has replaced, and the row
 * says so next to the size. Sharing and deleting catch their own failures here because they do not
 * pass through the screen's runner, whereas restore does.
 */
function BackupRow({ backup, restore }: { backup: BackupInfo; restore: () => void }) {
  const { fileName, createdAt, sizeBytes } = backup
  return (
    <div className="flex items-center gap-3 border-card px-4 py-2.5 not-first:border-t">
      <OvIconBadge icon={FileArchive} hue="sky" size={38} />
      <div className="min-w-0 flex-1 tabular-nums">
        <div className="font-semibold">{formatDateTime(createdAt)}</div>
        <div className="body-13 text-muted">
          Taille: {sizeText(sizeBytes)}
          {fileName.startsWith(beforeRestore) && ' · Données remplacées par une restauration'}
        </div>
      </div>
      <OvMenu
        trigger={<OvIconButton icon={EllipsisVertical} label="Plus d'actions" />}
        entries={[
          { label: 'Restaurer', icon: RotateCcw, action: restore },
          { label: 'Partager', icon: Share2, action: () => shareBackup(fileName).catch(showFailure) },
          { label: 'Supprimer', icon: Trash2, danger: true, action: () => deleteBackup(backup).catch(showFailure) },
        ]}
      />
    </div>
  )
}

/**
 * Asks first, naming the backup by its date, which is also what the row shows. A refusal ends it
 * silently. A rejected host call passes on to the caller, which shows the failure.
 */
async function deleteBackup({ fileName, createdAt }: BackupInfo): Promise<void> {
  const isConfirmed = await showConfirmDialog({
    title: 'Supprimer cette sauvegarde ?',
    message: `Sauvegarde du ${formatDateTime(createdAt)}\n\nCette action est irréversible.`,
    confirm: 'Supprimer',
    danger: true,
  })
  // The order of the conditions matters: the host is called only after the user has confirmed, and
  // the snack appears only if the host answers with true.
  if (isConfirmed && (await host.backups.deleteBackup(fileName))) showAppSnack('Sauvegarde supprimée')
}

/**
 * Each line also serves as its React key below, so two equal lines would clash.
 */
const advice = [
  'Sauvegardez quotidiennement vos données',
  'Exportez régulièrement vers un stockage externe',
  'Testez la restauration sur un appareil de test',
  'Gardez plusieurs versions de sauvegarde',
]

function Advice() {
  return (
    <OvSectionCard className="flex flex-col gap-3">
      <OvSectionHeading icon={Lightbulb} hue="amber" title="Conseils" />
      <ul className="flex flex-col gap-1 text-secondary">
        {advice.map(line => (
          <li key={line}>• {line}</li>
        ))}
      </ul>
    </OvSectionCard>
  )
}
