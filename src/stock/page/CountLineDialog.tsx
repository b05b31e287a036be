import { useLayoutEffect, useRef, useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { QuantityField } from '../../ui/QuantityField'
import { useHandScanner } from '../../ui/useHandScanner'
import { type InventoryLineView, type TypedCount, typedCount } from '../inventory'
import { countLine, useInventoryLine } from './inventoryLines'

interface CountLineDialogProps {
  line: InventoryLineView
  /** What was typed before this dialog was here. */
  typed: string
  scan: (code: string) => void
  close: () => void
}

export function CountLineDialog({ line, typed, scan, close }: CountLineDialogProps) {
  const field = useRef<HTMLInputElement>(null)
  const formerText = line.countedQuantity === null ? '' : formatQuantity(line.countedQuantity)
  const [text, setText] = useState(typed || formerText)
  const { expectedQuantity, stockQuantity } = useInventoryLine(line)
  /** It may be sold from before "OK". None: the former count stands. */
  const [count, setCount] = useState<TypedCount | undefined>(typed ? { text: typed, stock: stockQuantity } : undefined)
  const { busy, error, submit } = useSubmission()

  useLayoutEffect(() => {
    // What is typed now goes on from there; a former count would be replaced.
    if (typed) field.current?.setSelectionRange(typed.length, typed.length)
  }, [typed])

  const save = (typed: string) =>
    submit(async () => {
      const quantity = parseQuantityText(typed)
      if (quantity !== null && count) await countLine(line, quantity, count.stock)
      close()
    })
  useHandScanner(field, code => {
    // The code has just been taken out of the field again, which the state doesn't know yet.
    const { value, selectionStart, selectionEnd } = field.current as HTMLInputElement
    scan(code)
    // A former count stays selected until somebody types: the same figure may have been counted again.
    save(value === formerText && selectionStart !== selectionEnd ? '' : value)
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
      <p className="tabular-nums">Attendu: {formatQuantity(count?.stock ?? expectedQuantity)}</p>
      <QuantityField
        label="Quantité comptée"
        enterKeyHint="done"
        value={text}
        onChange={typed => {
          setText(typed)
          setCount(before => typedCount(typed, stockQuantity, before))
        }}
        error={error}
        autoFocus
        ref={field}
      />
    </FormDialog>
  )
}
