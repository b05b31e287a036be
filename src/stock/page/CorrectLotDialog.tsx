import { useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import type { ProductBatch } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { QuantityField } from '../../ui/QuantityField'

/** Puts right what is left in a lot. */
export function CorrectLotDialog({ lot, close }: { lot: ProductBatch; close: () => void }) {
  const [text, setText] = useState(() => formatQuantity(lot.quantity))
  const { busy, error, submit } = useSubmission()
  const quantity = parseQuantityText(text)

  function save() {
    if (quantity === null) return
    submit(async () => {
      await host.lots.correctLot(lot.id, quantity)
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
        onChange={setText}
        autoFocus
      />
    </FormDialog>
  )
}
