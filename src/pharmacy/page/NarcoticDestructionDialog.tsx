/*
 * Records the destruction of a quantity of one narcotic, taken from a chosen lot or from stock
 * without a lot, with its reason and witness. The lot is held apart from the typed fields, since
 * it is an id or null and not a text. Saving joins the two, sends them to the register and closes
 * when that succeeds; a failure leaves the dialog open as it was filled in.
 */
import { Flame } from 'lucide-react'
import { useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatDate, formatQuantity } from '../../common/format'
import type { ProductBatch } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { useForm } from '../../ui/useForm'
import type { NarcoticProduct } from '../NarcoticLedger'

interface NarcoticDestructionDialogProps {
  narcotic: NarcoticProduct
  /** Those with something left; the first one is proposed. */
  lots: ProductBatch[]
  close: () => void
}

/** Writes down goods that were destroyed, before whom and why. */
export function NarcoticDestructionDialog({ narcotic, lots, close }: NarcoticDestructionDialogProps) {
  const { product, unitSymbol } = narcotic
  const recording = useRecording()
  // Without lots this is null, the value of the option for stock that has none, so the select
  // starts on a real option. It is read at the first rendering; a later change of the lots doesn't
  // move the choice.
  const [lotId, chooseLot] = useState(lots[0]?.id ?? null)
  const { form, field } = useForm({ quantity: '', reason: '', witness: '' })
  const { busy, error, submit } = useSubmission()

  const save = () =>
    submit(async () => {
      // An empty or unreadable quantity goes out as 0. The starred fields aren't checked in this
      // dialog, so it is an error from destroy that keeps it open.
      const quantity = parseQuantityText(form.quantity) ?? 0
      // The form is spread first so that the number replaces the typed text of the same name; the
      // other way round, the text would win.
      await recording.narcotics.destroy({ ...form, productId: product.id, lotId, quantity })
      close()
    })

  return (
    <FormDialog
      title={`Destruction · ${product.name}`}
      width={440}
      confirm="Enregistrer la destruction"
      confirmIcon={Flame}
      danger
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="destroy-save"
    >
      <OvSelect
        label="Lot"
        value={lotId}
        options={[
          ...lots.map(lot => ({ value: lot.id, label: lotText(lot) })),
          { value: null, label: 'Stock sans lot' },
        ]}
        onChange={chooseLot}
        data-testid={`destroy-batch-${lots.length}`}
      />
      <QuantityField
        label="Quantité détruite *"
        whole
        autoFocus
        unit={unitSymbol ?? undefined}
        {...field('quantity')}
        data-testid="destroy-quantity"
      />
      <OvTextField label="Motif *" hint="Ex : périmé, boîte abîmée" {...field('reason')} data-testid="destroy-reason" />
      <OvTextField
        label="Témoin *"
        hint="Nom du confrère ou de l'inspecteur"
        autoCapitalize="words"
        {...field('witness')}
        data-testid="destroy-witness"
      />
      <p className="body-13">La ligne est définitive : elle ne peut être ni modifiée ni supprimée.</p>
    </FormDialog>
  )
}

/**
 * An unnumbered lot still gets a name to be chosen by, and a missing expiry date is left out with
 * its separator: a numbered lot of 30 without a date reads "A12 · 30".
 */
function lotText({ batchNumber, quantity, expiryDate }: ProductBatch): string {
  return [batchNumber || 'Sans numéro', formatQuantity(quantity), expiryDate && formatDate(expiryDate)]
    .filter(Boolean)
    .join(' · ')
}
