/*
 * Asks for the quantity and unit price of one line and adds it to a repair, either for a given
 * product or as a free line with its own description. The presence of product decides the title,
 * the fields shown, the check on the description and the call that records the line. The form
 * keeps raw text, which add turns into numbers when the user confirms.
 */
import { amountFieldText, parseQuantityText, readAmountField } from '../../common/fieldFormat'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { showAppSnack } from '../../ui/showAppSnack'
import { useForm } from '../../ui/useForm'

export interface UsedProduct {
  id: number
  name: string
  price: number
  /** Such as "12"; none for a service. */
  stock?: string
}

interface RepairLineDialogProps {
  repairId: number
  /** What is used or charged; none for a free line. */
  product?: UsedProduct
  close: () => void
}

/** A part, a service or labour: how many, and for how much. */
export function RepairLineDialog({ repairId, product, close }: RepairLineDialogProps) {
  const recording = useRecording()
  // The price is rounded to a whole number before it fills the field: 12.4 becomes 12, while 0.4
  // becomes 0 and leaves the field empty.
  const price = Math.round(product?.price ?? 0)
  const { form, field, setFaults } = useForm({
    description: '',
    quantity: '1',
    price: price > 0 ? amountFieldText(price) : '',
  })
  const { busy, error, submit } = useSubmission()
  const stock = product?.stock === undefined ? '' : ` (stock : ${product.stock})`

  function add() {
    // A quantity that can't be read becomes 0 and so fails the same check as a typed 0.
    const line = { quantity: parseQuantityText(form.quantity) ?? 0, unitPrice: readAmountField(form.price) }
    const faults = {
      description: product || form.description.trim() ? undefined : 'Désignation vide',
      quantity: line.quantity > 0 ? undefined : 'Quantité invalide',
    }
    // Set even when both entries are undefined, so that messages from an earlier try go away.
    setFaults(faults)
    if (faults.description || faults.quantity) return
    // Closing comes last: if recording the line throws, neither the message nor the close is
    // reached and what was typed stays on screen.
    submit(async () => {
      if (product) {
        await recording.repairs.addStockPart(repairId, { ...line, productId: product.id })
        showAppSnack(product.name + (product.stock === undefined ? ' ajouté' : ' : sorti du stock'))
      } else await recording.repairs.addFreeLine(repairId, { ...line, description: form.description })
      close()
    })
  }

  return (
    <FormDialog
      title={product ? product.name + stock : "Main-d'œuvre ou ligne libre"}
      width={420}
      confirm="Ajouter"
      submit={add}
      busy={busy}
      error={error}
      close={close}
      data-testid="repair-line-ok"
    >
      {!product && (
        <OvTextField
          label="Désignation"
          hint="Main-d'œuvre, diagnostic, soudure…"
          autoFocus
          {...field('description')}
          data-testid="repair-line-desc"
        />
      )}
      <div className="flex gap-3">
        <QuantityField label="Qté" {...field('quantity')} className="w-22.5" data-testid="repair-line-qty" />
        <AmountField
          label="Prix unitaire facturé"
          autoFocus={Boolean(product)}
          {...field('price')}
          className="flex-1"
          data-testid="repair-line-price"
        />
      </div>
    </FormDialog>
  )
}
