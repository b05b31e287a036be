import { Power, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { host, useLink } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { runWithProgressDialog } from '../../ui/runWithProgressDialog'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import { describeDeviceData } from '../DeviceDataSummary'

/** Makes this till a new shop's, once the user has agreed and the data have been saved. */
export async function emptyTill(): Promise<void> {
  try {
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
    if (!success) return showAppSnack(message, { error: true })
    // The next start may not have been able to put the old data aside.
    useLink.subscribe(({ state }) => state === 'open' && location.assign('/'))
    showDialog(() => <TillRestartNotice />)
  } catch (error) {
    showFailure(error)
  }
}

/** Stays until Korvalo is open again: it says what to do, on a page that no longer answers. */
function TillRestartNotice() {
  const [isClosing, setClosing] = useState(false)
  function quit() {
    setClosing(true)
    host.tillReset.quit().catch(error => {
      setClosing(false)
      showFailure(error)
    })
  }
  return (
    <OvDialog
      title="Sauvegarde faite"
      icon={<OvIconBadge icon={Power} hue="officine" tone="brand" size={48} />}
      width={440}
      actions={<OvButton label="Fermer Korvalo" action={isClosing ? undefined : quit} data-testid="till-restart" />}
    >
      <p className="text-center">
        Korvalo va se fermer. Rouvrez-le : la caisse sera vide et vous recréerez votre compte. L’ancienne caisse reste
        dans Paramètres › Sauvegardes.
      </p>
    </OvDialog>
  )
}
