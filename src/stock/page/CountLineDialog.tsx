import { useRef, useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { QuantityField } from '../../ui/QuantityField'
import { useHandScanner } from '../../ui/useHandScanner'
import type { InventoryLineView } from '../inventory'
import { countLine, useInventoryLine } from './inventoryLines'

interface CountLineDialogProps {
  line: InventoryLineView
  /** With the code of the next article, when it was scanned without leaving the dialog first. */
  close: (nextCode?: string) => void
}

export function CountLineDialog({ line, close }: CountLineDialogProps) {
  const field = useRef<HTMLInputElement>(null)
  const formerText = line.countedQuantity === null ? '' : formatQuantity(line.countedQuantity)
  const [text, setText] = useState(formerText)
  const { expectedQuantity, stockQuantity } = useInventoryLine(line)
  /** The stock when the count was typed: it may be sold from before "OK". None: the former count stands. */
  const [stockThen, setStockThen] = useState<number>()
  const { busy, error, submit } = useSubmission()

  const save = (typed: string, nextCode?: string) =>
    submit(async () => {
      const quantity = parseQuantityText(typed)
      if (quantity !== null && stockThen !== undefined) await countLine(line, quantity, stockThen)
      close(nextCode)
    })
  useHandScanner(field, code => {
    // The code has just been taken out of the field again, which the state doesn't know yet.
    const typed = field.current?.value ?? ''
    save(typed === formerText ? '' : typed, code)
  })

  return (
    <FormDialog
      title={line.label}
      width={340}
      confirm="OK"
      submit={parseQuantityText(text) === null ? undefined : () => save(text)}
      busy={busy}
      close={close}
    >
      <p className="tabular-nums">Attendu: {formatQuantity(stockThen ?? expectedQuantity)}</p>
      <QuantityField
        label="Quantité comptée"
        enterKeyHint="done"
        value={text}
        onChange={typed => {
          setText(typed)
          setStockThen(stockQuantity)
        }}
        error={error}
        autoFocus
        ref={field}
      />
    </FormDialog>
  )
}
