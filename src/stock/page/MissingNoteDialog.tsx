/*
 * Records a request for an article, with whom to tell about it. The form starts from the product
 * and customer, if given, and holds text; note turns it into a record and then closes with what
 * the answer says about the article.
 */
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { useForm } from '../../ui/useForm'

/**
 * A given product fixes the label, which becomes read-only, while a given customer only fills in a
 * name that can be overwritten.
 */
export interface MissingNoteDialogProps {
  product?: { id: number; name: string }
  customer?: { id: number; name: string }
  /** Once the request is noted, with whether the article can be ordered. */
  close: (isInCatalogue?: boolean) => void
}

export function MissingNoteDialog({ product, customer, close }: MissingNoteDialogProps) {
  const recording = useRecording()
  const { form, field } = useForm({
    label: product?.name ?? '',
    quantity: '1',
    contactName: customer?.name ?? '',
    phone: '',
  })
  const { busy, error, submit } = useSubmission()

  const note = () =>
    submit(async () => {
      // If recording fails, the throw skips close, so the dialog stays open with its text and the
      // error from useSubmission. The typed name is trimmed before it is compared, so a space at
      // its end keeps the customer's id.
      const { productId } = await recording.missing.record({
        ...form,
        productId: product?.id ?? null,
        quantity: Number(form.quantity),
        // Another name is another person.
        customerId: customer && form.contactName.trim() === customer.name ? customer.id : null,
      })
      // Goes by the id in the answer, not by the product prop.
      close(productId !== null)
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
        readOnly={Boolean(product)}
        autoFocus={!product}
        {...field('label')}
        data-testid="missing-label"
      />
      <QuantityField label="Quantité" whole {...field('quantity')} data-testid="missing-quantity" />
      <OvTextField
        label="Client à prévenir"
        autoCapitalize="words"
        {...field('contactName')}
        data-testid="missing-name"
      />
      <OvTextField
        label="Téléphone"
        type="tel"
        help={customer && 'Vide : celui de sa fiche client'}
        {...field('phone')}
        data-testid="missing-phone"
      />
    </FormDialog>
  )
}
