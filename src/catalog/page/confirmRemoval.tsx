import { Trash2 } from 'lucide-react'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { showDialog } from '../../ui/showDialog'

interface Removal {
  title: string
  message: string
  /** Label of the confirming button. */
  confirm?: string
  'data-testid'?: string
}

/** Asks before something leaves the shop; true only when the confirming button was pressed. */
export async function confirmRemoval({ title, message, confirm = 'Supprimer', ...rest }: Removal): Promise<boolean> {
  const isConfirmed = await showDialog<boolean>(close => (
    <OvDialog
      title={title}
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} autofocus />
          <OvButton label={confirm} icon={Trash2} variant="danger" action={() => close(true)} {...rest} />
        </>
      }
    >
      <p>{message}</p>
    </OvDialog>
  ))
  return isConfirmed === true
}
