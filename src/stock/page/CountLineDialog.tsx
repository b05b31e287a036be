import { useState } from 'react'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { QuantityField } from '../../ui/QuantityField'
import type { InventoryLineView } from '../inventory'
import { countLine } from './inventoryLines'

export function CountLineDialog({ line, close }: { line: InventoryLineView; close: () => void }) {
  const [text, setText] = useState(line.countedQuantity === null ? '' : String(Math.trunc(line.countedQuantity)))
  const { busy, error, submit } = useSubmission()

  const save = () => submit(() => countLine(line.id, Number(text)).then(close))

  return (
    <FormDialog title={line.label} width={340} confirm="OK" submit={text ? save : undefined} busy={busy} close={close}>
      <p className="tabular-nums">Attendu: {Math.trunc(line.expectedQuantity)}</p>
      <QuantityField
        label="Quantité comptée"
        whole
        enterKeyHint="done"
        value={text}
        onChange={setText}
        error={error}
        autoFocus
      />
    </FormDialog>
  )
}
