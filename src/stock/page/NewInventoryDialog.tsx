import { ClipboardList } from 'lucide-react'
import { useState } from 'react'
import { host } from '../../app/page/host'
import { showFailure } from '../../app/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'

/** Closes with the id of the new inventory. */
export function NewInventoryDialog({ close }: { close: (id?: number) => void }) {
  const [name, setName] = useState('')
  const [notes, setNotes] = useState('')
  const [busy, setBusy] = useState(false)

  async function create() {
    if (!name || busy) return
    setBusy(true)
    try {
      close(await host.inventories.create(name, notes || null))
    } catch (error) {
      showFailure(error)
      setBusy(false)
    }
  }

  return (
    <OvDialog
      title="Nouvel inventaire"
      icon={<OvIconBadge icon={ClipboardList} hue="orange" size={52} />}
      width={380}
      persistent
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Créer" busy={busy} action={create} disabled={!name} />
        </>
      }
    >
      <div className="flex flex-col gap-4 pt-1">
        <OvTextField
          label="Nom de l'inventaire"
          hint="Ex: Inventaire mensuel"
          value={name}
          onChange={setName}
          maxLength={100}
          onKeyDown={event => event.key === 'Enter' && create()}
          autoFocus
        />
        <OvTextArea label="Notes (optionnel)" value={notes} onChange={setNotes} />
      </div>
    </OvDialog>
  )
}
