import { ClipboardList } from 'lucide-react'
import { useState } from 'react'
import { host } from '../../app/page/host'
import { showFailure } from '../../app/page/showFailure'
import { useSubmission } from '../../app/page/useSubmission'
import { FieldSequence } from '../../ui/FieldSequence'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'

/** Closes with the id of the new inventory. */
export function NewInventoryDialog({ close }: { close: (id?: number) => void }) {
  const [name, setName] = useState('')
  const [notes, setNotes] = useState('')
  const { busy, submit } = useSubmission()

  function create() {
    if (name) submit(() => host.inventories.create(name, notes || null).then(close, showFailure))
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
      <FieldSequence submit={create}>
        <OvTextField
          label="Nom de l'inventaire"
          hint="Ex: Inventaire mensuel"
          value={name}
          onChange={setName}
          maxLength={100}
          autoFocus
        />
        <OvTextArea label="Notes (optionnel)" value={notes} onChange={setNotes} />
      </FieldSequence>
    </OvDialog>
  )
}
