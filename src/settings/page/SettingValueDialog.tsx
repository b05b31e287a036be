/*
 * Asks for one text in a form dialog and hands it back through close. Each edit passes through
 * format before it is kept, so validate, the preview and the result work on the same text. A fault
 * appears on an attempt to save and goes with the next edit.
 */
import { type ComponentProps, useRef, useState } from 'react'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'

interface Props extends Pick<ComponentProps<typeof OvTextField>, 'unit' | 'inputMode' | 'maxLength'> {
  title: string
  help: string
  initialValue: string
  /** What the field shows after an edit. */
  format: (text: string) => string
  /** Why the value can't be saved. */
  validate: (text: string) => string | undefined
  /** What the value leads to. */
  preview?: (text: string) => string
  /**
   * Without a text, the callers take it that nothing is to be saved.
   */
  close: (text?: string) => void
}

/** Edits one setting; closes with its new text. */
export function SettingValueDialog({ title, help, initialValue, format, validate, preview, close, ...field }: Props) {
  const input = useRef<HTMLInputElement>(null)
  // Shown as it was given: format is applied from the first edit on.
  const [text, setText] = useState(initialValue)
  const [error, setError] = useState<string>()

  const edit = (text: string) => {
    setText(format(text))
    setError(undefined)
  }
  const save = () => {
    const fault = validate(text)
    if (!fault) return close(text)
    setError(fault)
    // Puts the cursor back in the field to correct the text.
    input.current?.focus()
  }

  return (
    <FormDialog title={title} width={380} confirm="Enregistrer" submit={save} close={close}>
      <p className="text-muted">{help}</p>
      <OvTextField
        {...field}
        ref={input}
        aria-label={title}
        value={text}
        onChange={edit}
        error={error}
        enterKeyHint="done"
        data-replaced
        autoFocus
      />
      {preview && text && <p className="body-13 font-semibold text-brand-ink">Aperçu : {preview(text)}</p>}
    </FormDialog>
  )
}
