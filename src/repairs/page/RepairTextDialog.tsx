/*
 * Asks the user for a piece of text in a dialog and resolves to it, trimmed. The caller sets the
 * title and whether an answer is required.
 */
import { useState } from 'react'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextArea } from '../../ui/OvTextArea'
import { showDialog } from '../../ui/showDialog'

interface AskedText {
  title: string
  label?: string
  required?: boolean
}

interface RepairTextDialogProps extends AskedText {
  close: (text?: string) => void
}

function RepairTextDialog({ title, label = 'Commentaire (facultatif)', required, close }: RepairTextDialogProps) {
  const [text, setText] = useState('')
  // Blank text is refused without closing when required is set; otherwise it closes with an empty
  // string, which callers must tell apart from the undefined of going back.
  const confirm = () => (text.trim() || !required) && close(text.trim())
  return (
    <FormDialog
      title={title}
      width={420}
      confirm="Valider"
      submit={confirm}
      close={() => close()}
      data-testid="repair-dialog-ok"
    >
      <OvTextArea label={label} value={text} onChange={setText} autoFocus data-testid="repair-dialog-text" />
    </FormDialog>
  )
}

/** None when the user went back. */
export const askText = (asked: AskedText) => showDialog<string>(close => <RepairTextDialog {...asked} close={close} />)
