/*
 * Opens a dialog for one short text and gives it back trimmed, or undefined when there is nothing
 * to use.
 */
import { useState } from 'react'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'
import { showDialog } from '../../ui/showDialog'

interface NameQuestion {
  title: string
  /**
   * May be left out; the title then names the field for screen readers.
   */
  label?: string
  hint?: string
  initial?: string
  confirm?: string
}

/** One line of text, trimmed; none when the user left, or left it blank. */
export const askName = async (question: NameQuestion) =>
  (await showDialog<string>(close => <NameDialog {...question} close={close} />))?.trim() || undefined

function NameDialog(props: NameQuestion & { close: (text?: string) => void }) {
  const { title, label, hint, initial = '', confirm = 'Enregistrer', close } = props
  // Passed to close as typed, blanks included. Trimming happens in askName alone, where "  " ends
  // as undefined, the same as leaving.
  const [text, setText] = useState(initial)
  return (
    <FormDialog title={title} width={380} confirm={confirm} submit={() => close(text)} close={close}>
      <OvTextField
        label={label}
        hint={hint}
        aria-label={label ?? title}
        autoFocus
        autoCapitalize="sentences"
        value={text}
        onChange={setText}
      />
    </FormDialog>
  )
}
