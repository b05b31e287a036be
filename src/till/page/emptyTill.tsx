/*
 * Empties the till after telling the user what it contains and getting a yes. The work is done by
 * the host behind a progress dialog; a reload then replaces the page, whose data no longer exist.
 */
import { Trash2 } from 'lucide-react'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { runWithProgressDialog } from '../../ui/runWithProgressDialog'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { describeDeviceData } from '../DeviceDataSummary'

/** Makes this till a new shop's, once the user has agreed and the data have been saved. */
export async function emptyTill(): Promise<void> {
  try {
    // Read before asking, so the question names what would be lost. If this fails, nothing has
    // been touched and the catch reports it.
    const data = describeDeviceData(await host.tillReset.deviceData())
    const isConfirmed = await showConfirmDialog({
      title: 'Vider cette caisse ?',
      icon: <OvIconBadge icon={Trash2} hue="sky" tone="err" size={48} />,
      message: `La caisse contient ${data}.\n\nUne sauvegarde est faite d’abord (Paramètres › Sauvegardes), puis Korvalo redémarre avec une caisse vide, comme une nouvelle installation : vous recréez votre compte (nom, code PIN). Les imprimantes sont gardées.\n\nLes données déjà envoyées à l’espace client y restent.`,
      confirm: 'Vider la caisse',
      danger: true,
      'data-testid': 'till-empty-confirm',
    })
    if (!isConfirmed) return
    const { success, message } = await runWithProgressDialog(host.tillReset.emptyTill())
    // A refusal keeps the page as it is and shows the reason; reloading is for success.
    if (!success) return showAppSnack(message, { error: true })
    location.assign('/')
  } catch (error) {
    showFailure(error)
  }
}
