import { type FormEvent, useRef, useState } from 'react'
import { useSubmission } from '../../link/page/useSubmission'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvTextField } from '../../ui/OvTextField'
import { useHandScanner } from '../../ui/useHandScanner'
import type { InventoryLineView } from '../inventory'
import { countLine } from './inventoryLines'

interface CountLineDialogProps {
  line: InventoryLineView
  /** With the code of the next article, when it was scanned without leaving the dialog first. */
  close: (nextCode?: string) => void
}

export function CountLineDialog({ line, close }: CountLineDialogProps) {
  const form = useRef<HTMLFormElement>(null)
  const [text, setText] = useState(line.countedQuantity === null ? '' : String(Math.trunc(line.countedQuantity)))
  const { error, setError, submit } = useSubmission()

  function edit(text: string) {
    setText(text.replace(/\D/g, ''))
    setError(undefined)
  }

  function save(quantity: string, nextCode?: string) {
    if (!quantity && !nextCode) return
    submit(async () => {
      if (quantity) await countLine(line.id, Number(quantity))
      close(nextCode)
    })
  }

  useHandScanner(form, (code, quantity = text) => {
    setText(quantity)
    save(quantity, code)
  })

  function saveForm(event: FormEvent) {
    event.preventDefault()
    save(text)
  }

  return (
    <OvDialog
      title={line.label}
      width={340}
      persistent
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="OK" action={() => save(text)} disabled={!text} />
        </>
      }
    >
      <form ref={form} onSubmit={saveForm}>
        <p className="mb-4 tabular-nums">Attendu: {Math.trunc(line.expectedQuantity)}</p>
        <OvTextField
          label="Quantité comptée"
          inputMode="numeric"
          enterKeyHint="done"
          value={text}
          onChange={edit}
          error={error}
          onFocus={event => event.target.select()}
          autoFocus
        />
      </form>
    </OvDialog>
  )
}
