/*
 * Lets somebody type what is really left in a lot and sends the host the difference from what was
 * shown, not the new total. The quantity is read through the query of the product's lots, so it
 * follows sales made while the dialog is open.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import type { ProductBatch } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { type Counted, CountField } from './CountField'
import { lotsOfProduct } from './lotsOfProduct'

/** Puts right what is left in a lot. */
export function CorrectLotDialog({ lot, close }: { lot: ProductBatch; close: () => void }) {
  const { data } = useQuery(lotsOfProduct(lot.productId))
  // The lot handed in may be out of date, so only its id is used here. Zero stands in until the
  // lots are read.
  const left = data?.lots.find(({ id }) => id === lot.id)?.quantity ?? 0
  const [counted, setCounted] = useState<Counted>()
  const former = formatQuantity(left)
  const quantity = parseQuantityText(counted?.text ?? former)
  const recording = useRecording()
  const { busy, error, submit } = useSubmission()

  function save() {
    if (quantity === null) return
    submit(async () => {
      // If 10 were shown and 8 typed, -2 is sent, even when a sale has since left 9. With nothing
      // typed, the dialog closes without a write.
      if (counted) await recording.lots.correctLot(lot.id, quantity - counted.shown)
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
      <CountField
        label="Quantité restante dans le lot"
        help="Le stock de l'article ne change pas"
        error={error}
        enterKeyHint="done"
        former={former}
        shown={left}
        counted={counted}
        onChange={setCounted}
        autoFocus
      />
    </FormDialog>
  )
}
