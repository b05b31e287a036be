import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { OvButton } from './OvButton'
import { OvDialog } from './OvDialog'
import { showDialog } from './showDialog'

export interface Question {
  title: string
  /** Stands above the title: usually an `OvIconBadge`. */
  icon?: ReactNode
  message?: string
  /** Label of the confirming button. */
  confirm: string
  confirmIcon?: LucideIcon
  danger?: boolean
  /** Of the confirming button. */
  'data-testid'?: string
}

/** Asks before a step that cannot be taken back; true only when the confirming button was pressed. */
export async function showConfirmDialog(question: Question): Promise<boolean> {
  const { title, icon, message, confirm, confirmIcon, danger = false, ...rest } = question
  const confirmed = await showDialog<boolean>(close => (
    <OvDialog
      title={title}
      icon={icon}
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} autofocus={danger} />
          <OvButton
            label={confirm}
            icon={confirmIcon}
            variant={danger ? 'danger' : 'primary'}
            action={() => close(true)}
            autofocus={!danger}
            {...rest}
          />
        </>
      }
    >
      <p className={clsx('whitespace-pre-line', icon && 'text-center')}>{message}</p>
    </OvDialog>
  ))
  return confirmed === true
}
