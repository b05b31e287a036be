import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import type { ProductBatch } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { QuantityField } from '../../ui/QuantityField'
import { lotsOfProduct } from './lotsOfProduct'

/** Puts right what is left in a lot. */
export function CorrectLotDialog({ lot, close }: { lot: ProductBatch; close: () => void }) {
  const { data } = useQuery(lotsOfProduct(lot.productId))
  const left = data?.lots.find(({ id }) => id === lot.id)?.quantity ?? 0
  /** With what was left when it was typed: the lot may be sold from before it is saved. */
  const [typed, setTyped] = useState<{ text: string; left: number }>()
  const text = typed?.text ?? formatQuantity(left)
  const quantity = parseQuantityText(text)
  const recording = useRecording()
  const { busy, error, submit } = useSubmission()

  function save() {
    if (quantity === null) return
    submit(async () => {
      if (typed) await recording.lots.correctLot(lot.id, quantity - typed.left)
      close()
    })
  }

  return (
    <FormDialog
      title={`Corriger le lot ${lot.batchNumber ?? ''}`.trim()}
      width={340}
      confirm="Enregistrer"
      submit={quantity === null ? undefined : save}
      busy={busy}
      close={close}
    >
      <QuantityField
        label="Quantité restante dans le lot"
        help="Le stock de l'article ne change pas"
        error={error}
        enterKeyHint="done"
        value={text}
        onChange={text => setTyped({ text, left })}
        autoFocus
      />
    </FormDialog>
  )
}
