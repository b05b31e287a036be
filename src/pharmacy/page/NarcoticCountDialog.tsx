/*
 * Takes a count of one narcotic and records it against the register balance shown to the user.
 * Saving checks the two fields, asks for confirmation when the count differs from the balance,
 * then sends both figures. If the host refuses, the balance is read again, and the dialog stays
 * open with the error.
 */
import { Save } from 'lucide-react'
import { useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { host, useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { isRefused } from '../../link/Refused'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { useForm } from '../../ui/useForm'
import type { NarcoticProduct } from '../NarcoticLedger'

interface NarcoticCountDialogProps {
  narcotic: NarcoticProduct
  close: () => void
}

/** Corrects the stock to what lies in the cabinet. */
export function NarcoticCountDialog({ narcotic, close }: NarcoticCountDialogProps) {
  const { product, unitSymbol } = narcotic
  // Kept as state because the stock can move while the dialog is open. The prop gives the first
  // value; after that, countAgain alone changes it.
  const [balance, setBalance] = useState(narcotic.stock)
  const recording = useRecording()
  const { form, change, field } = useForm({ counted: '', reason: '' })
  const { busy, error, setError, submit } = useSubmission()

  function save() {
    const counted = parseQuantityText(form.counted)
    // Null is a text that can't be read as a quantity. A count of 0 passes, as the cabinet may be
    // empty.
    if (counted === null) return setError('Saisissez la quantité comptée.')
    if (!form.reason.trim()) return setError('Indiquez le motif.')
    submit(async () => {
      // A count equal to the balance is saved without a question. Declining leaves the dialog open
      // with everything still typed in.
      if (counted !== balance && !(await confirmGap(counted, balance))) return
      // The balance sent is the one the user saw and confirmed against, not one fetched at the
      // last moment.
      const count = { productId: product.id, counted, balance, reason: form.reason }
      // countAgain ends by throwing in each case, so close is reached after a success and not
      // after a failure.
      await recording.narcotics.recordCount(count).catch(countAgain)
      close()
    })
  }

  /** What was counted before the balance moved says nothing any more. */
  async function countAgain(error: unknown): Promise<never> {
    // Other failures, such as a lost connection, say nothing about the balance, so the form is
    // left as it is.
    if (!isRefused(error)) throw error
    const products = await host.narcotics.products()
    // A product that is no longer listed keeps the balance already shown.
    const now = products.find(known => known.product.id === product.id)?.stock ?? balance
    // If 20 was shown and the register now says 18, the count is emptied and must be made again,
    // while the reason stays. With the balance unchanged, the refusal had another cause and the
    // count is kept.
    if (now !== balance) change({ counted: '' })
    setBalance(now)
    throw error
  }

  return (
    <FormDialog
      title={`Comptage · ${product.name}`}
      width={400}
      confirm="Enregistrer"
      confirmIcon={Save}
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="count-save"
    >
      <p>
        Solde du registre : <b>{[formatQuantity(balance), unitSymbol].filter(Boolean).join(' ')}</b>
      </p>
      <QuantityField
        label="Quantité comptée dans l'armoire *"
        whole
        autoFocus
        unit={unitSymbol ?? undefined}
        {...field('counted')}
        data-testid="count-quantity"
      />
      <OvTextField
        label="Motif *"
        hint="Ex : inventaire annuel, boîte cassée"
        {...field('reason')}
        data-testid="count-reason"
      />
    </FormDialog>
  )
}

/** A figure that was mistyped would stay in the register. */
const confirmGap = (counted: number, balance: number) =>
  showConfirmDialog({
    title: `${formatQuantity(Math.abs(counted - balance))} de ${counted < balance ? 'moins' : 'plus'} que le registre ?`,
    message: `Compté : ${formatQuantity(counted)}. Solde du registre : ${formatQuantity(balance)}.
La ligne est définitive : elle ne peut être ni modifiée ni supprimée.`,
    confirm: 'Enregistrer',
    danger: true,
    'data-testid': 'confirm-gap',
  })
