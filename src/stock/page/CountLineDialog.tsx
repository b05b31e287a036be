import { useRef, useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { QuantityField } from '../../ui/QuantityField'
import { useHandScanner } from '../../ui/useHandScanner'
import type { InventoryLineView } from '../inventory'
import { countLine } from './inventoryLines'

interface CountLineDialogProps {
  line: InventoryLineView
  /** With the code of the next article, when it was scanned without leaving the dialog first. */
  close: (nextCode?: string) => void
}

export function CountLineDialog({ line, close }: CountLineDialogProps) {
  const field = useRef<HTMLInputElement>(null)
  const [text, setText] = useState(line.countedQuantity === null ? '' : formatQuantity(line.countedQuantity))
  const { busy, error, submit } = useSubmission()

  const save = (typed: string, nextCode?: string) =>
    submit(async () => {
      const quantity = parseQuantityText(typed)
      if (quantity !== null) await countLine(line.id, quantity)
      close(nextCode)
    })
  // The code has just been taken out of the field again, which `text` doesn't know yet.
  useHandScanner(field, code => save(field.current?.value ?? '', code))

  return (
    <FormDialog
      title={line.label}
      width={340}
      confirm="OK"
      submit={parseQuantityText(text) === null ? undefined : () => save(text)}
      busy={busy}
      close={close}
    >
      <p className="tabular-nums">Attendu: {formatQuantity(line.expectedQuantity)}</p>
      <QuantityField
        label="Quantité comptée"
        enterKeyHint="done"
        value={text}
        onChange={setText}
        error={error}
        autoFocus
        ref={field}
      />
    </FormDialog>
  )
}
