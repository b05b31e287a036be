import { OvButton, type OvButtonVariant } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { showDialog } from '../../ui/showDialog'

interface Choice<Answer> {
  label: string
  variant?: OvButtonVariant
  answer?: Answer
}

/** The button that was pressed says the answer. None has the focus: the Enter of a scanner must not press it. */
export function askAboutInventory<Answer>(title: string, choices: Choice<Answer>[], message?: string) {
  return showDialog<Answer>(close => (
    <OvDialog
      title={title}
      onClose={close}
      actions={choices.map(({ label, variant, answer }) => (
        <OvButton key={label} label={label} variant={variant} action={() => close(answer)} />
      ))}
    >
      {message && <p className="whitespace-pre-line">{message}</p>}
    </OvDialog>
  ))
}
