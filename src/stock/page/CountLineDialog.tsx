import { type FormEvent, useRef, useState } from 'react'
import { failureText } from '../../app/failureText'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvTextField } from '../../ui/OvTextField'
import type { InventoryLineView } from '../inventory'
import { countLine } from './inventoryLines'
import { useInventoryScanner } from './useInventoryScanner'

interface CountLineDialogProps {
  line: InventoryLineView
  /** With the code of the next article, when it was scanned without leaving the dialog first. */
  close: (nextCode?: string) => void
}

export function CountLineDialog({ line, close }: CountLineDialogProps) {
  const form = useRef<HTMLFormElement>(null)
  const [text, setText] = useState(line.countedQuantity === null ? '' : String(Math.trunc(line.countedQuantity)))
  const [error, setError] = useState<string>()

  function edit(text: string) {
    setText(text.replace(/\D/g, ''))
    setError(undefined)
  }

  async function save(quantity: string, nextCode?: string) {
    try {
      if (quantity) await countLine(line.id, Number(quantity))
      if (quantity || nextCode) close(nextCode)
    } catch (error) {
      setError(failureText(error))
    }
  }

  useInventoryScanner(form, (code, quantity = text) => {
    setText(quantity)
    save(quantity, code)
  })

  function submit(event: FormEvent) {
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
      <form ref={form} onSubmit={submit}>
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
