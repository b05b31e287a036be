import { useState } from 'react'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'

export interface MissingNoteDialogProps {
  product?: { id: number; name: string }
  customer?: { id: number; name: string }
  /** With true once the request is noted. */
  close: (isNoted?: boolean) => void
}

export function MissingNoteDialog({ product, customer, close }: MissingNoteDialogProps) {
  const recording = useRecording()
  const [label, setLabel] = useState(product?.name ?? '')
  const [quantity, setQuantity] = useState('1')
  const [contactName, setContactName] = useState(customer?.name ?? '')
  const [phone, setPhone] = useState('')
  const { busy, error, submit } = useSubmission()

  const note = () =>
    submit(async () => {
      await recording.missing.record({
        label,
        productId: product?.id ?? null,
        quantity: Number(quantity),
        // Another name is another person.
        customerId: customer && contactName.trim() === customer.name ? customer.id : null,
        contactName,
        phone,
      })
      close(true)
    })

  return (
    <FormDialog
      title="Noter un manquant"
      width={400}
      confirm="Noter"
      submit={note}
      busy={busy}
      error={error}
      close={close}
      data-testid="missing-save"
    >
      <OvTextField
        label="Article demandé *"
        value={label}
        onChange={setLabel}
        readOnly={Boolean(product)}
        autoFocus={!product}
        data-testid="missing-label"
      />
      <OvTextField
        label="Quantité"
        inputMode="numeric"
        value={quantity}
        onChange={text => setQuantity(text.replace(/\D/g, ''))}
        data-testid="missing-quantity"
      />
      <OvTextField
        label="Client à prévenir"
        value={contactName}
        onChange={setContactName}
        autoCapitalize="words"
        data-testid="missing-name"
      />
      <OvTextField
        label="Téléphone"
        type="tel"
        value={phone}
        onChange={setPhone}
        help={customer && 'Vide : celui de sa fiche client'}
        data-testid="missing-phone"
      />
    </FormDialog>
  )
}
