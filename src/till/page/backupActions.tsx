/*
 * Creates, shares and restores backups, with the questions and dialogs that go with it. Both ways
 * of restoring ask first, run through restoreKnowingly, which may ask a second time about foreign
 * accounts, and on success end in a dialog that reloads the page. Outcomes come back as a
 * BackupResult, and undefined means that the user declined the first question. An imported file
 * travels to the host in parts before it is restored.
 */
import { CircleCheck } from 'lucide-react'
import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { shareFile } from '../../link/page/shareFile'
import { Refused } from '../../link/Refused'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { pickFile } from '../../ui/pickFile'
import { runWithProgressDialog } from '../../ui/runWithProgressDialog'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import { type BackupInfo, type BackupResult, salesText } from '../BackupInfo'

export const createBackup = () => runWithProgressDialog(host.backups.createBackup())

/** A new backup, on its way to another device. */
export async function exportBackup(): Promise<BackupResult> {
  const created = await createBackup()
  // Without a file name there is nothing to share, and the result of the backup itself is the
  // answer.
  if (!created.fileName) return created
  try {
    const isShared = await shareBackup(created.fileName)
    // If shareFile answers false, the backup still exists, so the user is told about its creation
    // instead of an export.
    return isShared ? { success: true, message: 'Backup exporté avec succès' } : created
  } catch (error) {
    return { success: false, message: `Erreur export: ${(error as Error).message}` }
  }
}

export async function shareBackup(fileName: string): Promise<boolean> {
  // The host offers the file under an id, and the page fetches it by that id; the file name just
  // names the shared copy.
  const id = await host.backups.shareBackup(fileName)
  if (!id) throw new Refused('Fichier de sauvegarde introuvable')
  const texts = { title: 'Sauvegarde Korvalo', text: 'Sauvegarde de la base de données Korvalo' }
  return shareFile(`/files/offered/${id}`, fileName, 'application/zip', texts)
}

/** Nothing when the user thought better of it. */
export async function restoreBackup(backup: BackupInfo): Promise<BackupResult | undefined> {
  const { fileName, createdAt } = backup
  const isConfirmed = await showConfirmDialog({
    title: 'Restaurer cette sauvegarde ?',
    message: `Sauvegarde du ${formatDateTime(createdAt)}${salesText(backup)}\n\nCette action remplacera toutes les données actuelles.\nL'application devra être redémarrée.`,
    confirm: 'Restaurer',
    danger: true,
  })
  if (!isConfirmed) return undefined
  // Passed as a function because it may have to run twice, first without and then with the user's
  // acceptance.
  const result = await restoreKnowingly(isAccepted => host.backups.restoreBackup(fileName, isAccepted))
  if (result.success) showRestored(result, "Veuillez redémarrer l'application pour appliquer les changements.")
  return result
}

export async function importBackup(): Promise<BackupResult | undefined> {
  const isConfirmed = await showConfirmDialog({
    title: 'Restaurer une sauvegarde',
    message:
      "Cette action remplacera toutes les données actuelles par celles de la sauvegarde.\n\nL'application devra être redémarrée après la restauration.\n\nVoulez-vous continuer ?",
    confirm: 'Restaurer',
    danger: true,
  })
  if (!isConfirmed) return undefined
  const file = await pickFile()
  // Unlike a declined question, an empty choice gives a failed result with a message.
  if (!file) return { success: false, message: 'Aucun fichier sélectionné' }
  // A copy is called "….korvalo (1).backup".
  if (!/\.(backup|zip)$/i.test(file.name)) return { success: false, message: 'Format de fichier non supporté' }
  // The upload is inside the callback, so a restore accepted at the second question sends the
  // whole file again and gets a new import id.
  const result = await restoreKnowingly(async isAccepted =>
    host.backups.importBackup(await sendParts(file), isAccepted),
  )
  if (result.success) {
    showRestored(
      result,
      "La base de données a été restaurée avec succès.\n\nVeuillez fermer et redémarrer l'application pour appliquer les changements.",
    )
  }
  return result
}

/** A backup of another shop would lock everybody out of this one. */
async function restoreKnowingly(restore: (isAccepted: boolean) => Promise<BackupResult>): Promise<BackupResult> {
  // The first run goes without acceptance. If the result lists strangers, the user decides: yes
  // repeats the restore with true, no returns the first result as it is.
  const result = await runWithProgressDialog(restore(false))
  if (!result.strangers) return result
  const isAccepted = await showConfirmDialog({
    title: 'Votre compte n’est pas dans cette sauvegarde',
    message: `Elle vient peut-être d’une autre pharmacie. Une fois restaurée, seuls ses comptes pourront se connecter : ${result.strangers.join(', ')}.`,
    confirm: 'Restaurer quand même',
    danger: true,
  })
  return isAccepted ? runWithProgressDialog(restore(true)) : result
}

/**
 * 8 MiB. One part at a time is read into memory, not the whole file.
 */
const partSize = 8 * 1024 * 1024

/** An empty file has one part too. */
async function sendParts(file: File): Promise<string> {
  // Undefined for the first part; the id that the host returns then goes along with each later
  // one. The parts therefore have to be sent one after another.
  let importId: string | undefined
  let start = 0
  do {
    // slice stops at the end of the file, so the last part may be shorter: 20 MiB go as 8, 8 and
    // 4. The loop tests after sending, which gives an empty file its one empty part and exactly 16
    // MiB no third one.
    const part = new Uint8Array(await file.slice(start, start + partSize).arrayBuffer())
    importId = await host.backups.receivePart(part, importId)
    start += partSize
  } while (start < file.size)
  return importId
}

/** From here on the page shows data that are gone: the only way leads to a new one. */
function showRestored({ keepsReplaced }: BackupResult, text: string): void {
  // The dialog gets no way to close it: its one button loads the start page anew, which drops the
  // state this page still holds in memory.
  showDialog(() => (
    <OvDialog
      title="Restauration réussie"
      icon={<OvIconBadge icon={CircleCheck} hue="sky" tone="ok" size={48} />}
      width={400}
      actions={<OvButton label="OK" action={() => location.assign('/')} />}
    >
      <p className="text-center whitespace-pre-line">{text}</p>
      {keepsReplaced && (
        <p className="mt-3 text-center body-13 text-muted">
          Les données remplacées sont gardées dans Paramètres › Sauvegardes.
        </p>
      )}
    </OvDialog>
  ))
}
