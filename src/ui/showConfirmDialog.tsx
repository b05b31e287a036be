import { OvButton } from './OvButton'
import { OvDialog } from './OvDialog'
import { showDialog } from './showDialog'

interface Question {
  title: string
  message?: string
  /** Label of the confirming button. */
  confirm: string
  danger?: boolean
}

/** Asks before a step that cannot be taken back; true only when the confirming button was pressed. */
export async function showConfirmDialog({ title, message, confirm, danger = false }: Question): Promise<boolean> {
  const confirmed = await showDialog<boolean>(close => (
    <OvDialog
      title={title}
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} autofocus={danger} />
          <OvButton
            label={confirm}
            variant={danger ? 'danger' : 'primary'}
            action={() => close(true)}
            autofocus={!danger}
          />
        </>
      }
    >
      <p className="whitespace-pre-line">{message}</p>
    </OvDialog>
  ))
  return confirmed === true
}
