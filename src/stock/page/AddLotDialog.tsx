/*
 * Asks for the number, quantity and expiry date of a lot and hands them to the host in one call.
 * Whether the quantity also raises the stock hangs on a checkbox, which starts from how much stock
 * is in no lot yet. The entries are checked on submit, and a submitted dialog closes only once the
 * host has recorded the lot.
 */
import { Plus } from 'lucide-react'
import { startOfDay } from '../../common/days'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { useForm } from '../../ui/useForm'
import { lotStatusLabel } from '../lotLabel'

interface AddLotDialogProps {
  productId: number
  /** The part of the stock that no lot holds. */
  untracked: number
  close: () => void
}

/** Brings new goods into the stock, or gives a lot to what was there before lots were kept. */
export function AddLotDialog({ productId, untracked, close }: AddLotDialogProps) {
  const recording = useRecording()
  // With 4 pieces in no lot the box starts unticked, as the lot may well name those. With none
  // left over, or a stock below what the lots hold, it starts ticked. The user can still change
  // it.
  const { form, change, field } = useForm({
    batchNumber: '',
    quantity: '',
    expiryDate: undefined as Date | undefined,
    isNewGoods: untracked <= 0,
  })
  const { busy, error, setError, submit } = useSubmission()
  const { batchNumber, expiryDate, isNewGoods } = form

  function add() {
    // Text that gives no quantity counts as zero, so one check refuses both. The date is looked at
    // only after that.
    const quantity = parseQuantityText(form.quantity) ?? 0
    if (quantity <= 0) return setError('Saisissez la quantité')
    if (!expiryDate) return setError('Choisissez la date de péremption')
    // If the call is rejected, close is not reached and the entries stay for another try.
    submit(async () => {
      await recording.lots.addLot({ productId, quantity, batchNumber, expiryDate, isNewGoods })
      close()
    })
  }

  return (
    <FormDialog
      title="Ajouter un lot"
      width={400}
      confirm="Ajouter"
      confirmIcon={Plus}
      submit={add}
      busy={busy}
      error={error}
      close={close}
    >
      <OvTextField label="N° de lot (facultatif)" autoCapitalize="characters" autoFocus {...field('batchNumber')} />
      <QuantityField label="Quantité" {...field('quantity')} data-testid="batch-qty" />
      <DateField
        takesMonths
        label="Date de péremption"
        enterKeyHint="done"
        value={expiryDate}
        onChange={expiryDate => change({ expiryDate })}
        first={dayFromToday(-365)}
        last={dayFromToday(3650)}
        initial={dayFromToday(180)}
        help={expiryDate && lotStatusLabel({ expiryDate }).label}
      />
      <div>
        <OvCheckbox
          label="Ajouter cette quantité au stock"
          checked={isNewGoods}
          onChange={isNewGoods => change({ isNewGoods })}
          className="font-semibold text-strong"
        />
        <p className="-mt-1 pl-8 body-12.5 touch:-mt-2.5">
          {isNewGoods
            ? 'Nouvelle marchandise : le stock augmente.'
            : `Le lot désigne du stock déjà présent (${formatQuantity(untracked)} sans lot).`}
        </p>
      </div>
    </FormDialog>
  )
}

/**
 * Negative for the past. The field begins a year back, so goods that have already expired can be
 * entered too.
 */
const dayFromToday = (days: number) => startOfDay(new Date(), days)
