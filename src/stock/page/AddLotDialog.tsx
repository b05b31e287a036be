import { CalendarDays, Plus } from 'lucide-react'
import { useState } from 'react'
import { startOfDay } from '../../common/days'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatDate, formatQuantity } from '../../common/format'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FieldSequence } from '../../ui/FieldSequence'
import { FormError } from '../../ui/FormError'
import { OvButton } from '../../ui/OvButton'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvDialog } from '../../ui/OvDialog'
import { OvTextField } from '../../ui/OvTextField'
import { pickDate } from '../../ui/pickDate'

interface AddLotDialogProps {
  productId: number
  /** The part of the stock that no lot holds. */
  untracked: number
  close: () => void
}

/** Brings new goods into the stock, or gives a lot to what was there before lots were kept. */
export function AddLotDialog({ productId, untracked, close }: AddLotDialogProps) {
  const recording = useRecording()
  const [batchNumber, setBatchNumber] = useState('')
  const [quantityText, setQuantityText] = useState('')
  const [expiryDate, setExpiryDate] = useState<Date>()
  const [isNewGoods, setIsNewGoods] = useState(untracked <= 0)
  const { busy, error, setError, submit } = useSubmission()

  async function chooseDate() {
    const date = await pickDate({
      title: 'Date de péremption',
      first: dayFromToday(-365),
      last: dayFromToday(3650),
      initial: expiryDate ?? dayFromToday(180),
    })
    if (!date) return
    setExpiryDate(date)
    setError(undefined)
  }

  function add() {
    const quantity = parseQuantityText(quantityText) ?? 0
    if (quantity <= 0) return setError('Saisissez la quantité')
    if (!expiryDate) return setError('Choisissez la date de péremption')
    submit(async () => {
      await recording.lots.addLot({ productId, quantity, batchNumber, expiryDate, isNewGoods })
      close()
    })
  }

  return (
    <OvDialog
      title="Ajouter un lot"
      width={400}
      persistent
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Ajouter" icon={Plus} busy={busy} action={add} />
        </>
      }
    >
      <FieldSequence submit={expiryDate ? add : chooseDate}>
        <OvTextField
          label="N° de lot (facultatif)"
          value={batchNumber}
          onChange={setBatchNumber}
          autoCapitalize="characters"
          autoFocus
        />
        <OvTextField
          label="Quantité"
          inputMode="decimal"
          value={quantityText}
          onChange={text => setQuantityText(/^\d*[.,]?\d{0,3}/.exec(text)?.[0] ?? '')}
          data-testid="batch-qty"
        />
      </FieldSequence>
      <OvButton
        label={expiryDate ? `Périme le ${formatDate(expiryDate)}` : 'Date de péremption'}
        icon={CalendarDays}
        variant="secondary"
        expand
        action={chooseDate}
        className="mt-4"
      />
      <OvCheckbox
        label="Ajouter cette quantité au stock"
        checked={isNewGoods}
        onChange={setIsNewGoods}
        className="mt-3 font-semibold text-strong"
      />
      <p className="-mt-1 pl-8 body-12.5 touch:-mt-2.5">
        {isNewGoods
          ? 'Nouvelle marchandise : le stock augmente.'
          : `Le lot désigne du stock déjà présent (${formatQuantity(untracked)} sans lot).`}
      </p>
      <FormError text={error} />
    </OvDialog>
  )
}

const dayFromToday = (days: number) => startOfDay(new Date(), days)
