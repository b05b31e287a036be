import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { Form } from './Form'
import { FormError } from './FormError'
import { OvButton } from './OvButton'
import { OvDialog } from './OvDialog'
import { showFault } from './showFault'
import { showUnread } from './showUnread'

interface FormDialogProps {
  title: ReactNode
  /** Stands above the title: usually an `OvIconBadge`. */
  icon?: ReactNode
  width: number
  /** Label and icon of the confirming button. */
  confirm: string
  confirmIcon?: LucideIcon
  /** For what can't be taken back. */
  danger?: boolean
  /** Without it the confirming button is disabled. */
  submit?: () => void
  busy?: boolean
  /** Why the last submission was refused, unless a field says so itself. */
  error?: string
  close: () => void
  /** The fields, one under the other. */
  children: ReactNode
  /** Of the confirming button. */
  'data-testid'?: string
}

/** A dialog to fill in. With `useSubmission` for what its confirming button does. */
export function FormDialog(props: FormDialogProps) {
  const { title, icon, width, confirm, confirmIcon, danger, submit, busy, error, close, children, ...rest } = props
  const form = useRef<HTMLDivElement>(null)
  /** What was refused is being mended. */
  const [isEdited, setEdited] = useState(false)

  /** What is wrong may have scrolled out of sight. */
  function press() {
    setEdited(false)
    if (showUnread(form.current)) return
    flushSync(() => submit?.())
    showFault(form.current)
  }

  return (
    <OvDialog
      title={title}
      icon={icon}
      width={width}
      persistent
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton
            label={confirm}
            icon={confirmIcon}
            variant={danger ? 'danger' : 'primary'}
            busy={busy}
            action={submit && press}
            {...rest}
          />
        </>
      }
    >
      <div ref={form} onInput={() => setEdited(true)}>
        <Form submit={press}>{children}</Form>
      </div>
      <FormError text={isEdited ? undefined : error} />
    </OvDialog>
  )
}
