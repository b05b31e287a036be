import { OvButton, type OvButtonVariant } from './OvButton'
import { OvDialog } from './OvDialog'
import { showDialog } from './showDialog'

interface Choice<Answer> {
  label: string
  variant?: OvButtonVariant
  answer?: Answer
  'data-testid'?: string
}

/** The button that was pressed says the answer. None has the focus: the Enter of a scanner must not press it. */
export function showChoiceDialog<Answer>(title: string, choices: Choice<Answer>[], message?: string) {
  return showDialog<Answer>(close => (
    <OvDialog
      title={title}
      onClose={close}
      actions={choices.map(({ answer, ...button }) => (
        <OvButton key={button.label} {...button} action={() => close(answer)} />
      ))}
    >
      {message && <p className="whitespace-pre-line">{message}</p>}
    </OvDialog>
  ))
}
