/*
 * Form for cash put into or taken out of an open drawer, with a category, an amount and, for some
 * categories, a compulsory reason. The fields live in local state until save has checked them and
 * sends them to the host through the given recording. Below them, a box shows the cash expected in
 * the drawer, taken from the session report.
 */
import { ArrowDownLeft, ArrowUpRight, TriangleAlert, Wallet } from 'lucide-react'
import { useState } from 'react'
import { readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import type { CashMovement } from '../../data/db/tables'
import type { Recording } from '../../link/page/host'
import { recordHeard } from '../../link/page/recordHeard'
import { useSubmission } from '../../link/page/useSubmission'
import { FigureField } from '../../ui/FigureField'
import { FormDialog } from '../../ui/FormDialog'
import { OvCallout } from '../../ui/OvCallout'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextField } from '../../ui/OvTextField'
import { CashMovementCategory } from '../CashMovementCategory'
import { useSessionReport } from './useSessionReport'

type Category = CashMovement['category']

interface CashMovementDialogProps {
  registerId: number
  isIn: boolean
  /** Under whose key a manager may have approved it. */
  recording: Recording
  close: () => void
}

/**
 * The direction sets the starting category once, on mounting, but filters the chips on each
 * render. It must therefore stay the same while the dialog is open, or the chosen category would
 * not be among the chips.
 */
export function CashMovementDialog({ registerId, isIn, recording, close }: CashMovementDialogProps) {
  const [category, setCategory] = useState<Category>(isIn ? 'deposit' : 'expense')
  const [amountText, setAmountText] = useState('')
  const [reason, setReason] = useState('')
  const { busy, error, setError, submit } = useSubmission()
  const amount = readAmountField(amountText)
  // A category whose atTill has another truthy value is offered too, with the reason left
  // optional.
  const needsReason = CashMovementCategory[category].atTill === 'withReason'

  // Checks one thing at a time, the amount first, and sends nothing if a check fails. A reason
  // made of spaces counts as missing, yet a valid one is sent as typed, without trimming.
  function save() {
    if (amount <= 0) return setError('Saisissez le montant')
    if (needsReason && !reason.trim()) return setError('Précisez le motif')
    submit(async () => {
      // The dialog closes only after the movement has been recorded. If that throws, close is
      // skipped and the typed values stay in the form.
      await recordHeard(recording, () => recording.till.addMovement(registerId, { category, amount, reason }))
      close()
    })
  }

  // Wraps a field's setter so that a change also clears the last error: after "Saisissez le
  // montant", the first digit typed removes the message. The comma in the type parameter keeps it
  // from being read as a JSX tag.
  const edit =
    <Value,>(set: (value: Value) => void) =>
    (value: Value) => {
      setError(undefined)
      set(value)
    }

  // Closing is ignored while a submission is running, so the form cannot vanish before its outcome
  // is known.
  return (
    <FormDialog
      title={isIn ? "Entrée d'argent" : "Sortie d'argent"}
      icon={
        <OvIconBadge icon={isIn ? ArrowDownLeft : ArrowUpRight} hue="indigo" tone={isIn ? 'ok' : 'err'} size={48} />
      }
      width={440}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={() => busy || close()}
    >
      <div className="flex flex-wrap gap-2">
        {categoriesAtTill(isIn).map(([key, { label }]) => (
          <OvFilterChip
            key={key}
            label={label}
            hue="indigo"
            selected={key === category}
            action={() => edit(setCategory)(key)}
          />
        ))}
      </div>
      <FigureField
        label="Montant"
        hint="0"
        autoFocus
        value={amountText}
        onChange={edit(setAmountText)}
        data-testid="cash-movement-amount"
      />
      <OvTextField
        label={needsReason ? 'Motif *' : 'Motif'}
        hint={hints[category] ?? 'Motif'}
        value={reason}
        onChange={edit(setReason)}
        data-testid="cash-movement-reason"
      />
      <DrawerBox registerId={registerId} taken={isIn ? undefined : amount} />
    </FormDialog>
  )
}

/**
 * Keeps the categories that are meant for the till and go in the given direction. The cast is
 * needed because Object.entries types its keys as plain strings. The starting categories, deposit
 * and expense, have to pass this filter, or the dialog would open with no chip selected.
 */
const categoriesAtTill = (isIn: boolean) =>
  (Object.entries(CashMovementCategory) as [Category, (typeof CashMovementCategory)[Category]][]).filter(
    ([, category]) => category.atTill && category.isIn === isIn,
  )

/**
 * A category without an entry gets the plain hint "Motif".
 */
const hints: Partial<Record<Category, string>> = {
  expense: 'Ex. : transport, crédit téléphone, repas',
  withdrawal: 'Ex. : retrait du patron, versement banque',
  deposit: 'Ex. : monnaie ajoutée, apport du patron',
}

/** More may leave the drawer than the till knows of: that is said, not refused. */
function DrawerBox({ registerId, taken }: { registerId: number; taken?: number }) {
  const expected = useSessionReport(registerId).data?.expectedCash
  if (expected === undefined) return null
  // With 5000 expected, taking 5000 leaves the box neutral and 5001 turns it into a warning. For
  // cash put in, taken is undefined and there is no warning.
  const isTooMuch = taken !== undefined && taken > expected
  return (
    <OvCallout
      icon={isTooMuch ? TriangleAlert : Wallet}
      hue="indigo"
      tone={isTooMuch ? 'warn' : undefined}
      title={`Espèces attendues dans le tiroir : ${formatMoney(expected)}`}
      text={isTooMuch && 'Le montant dépasse les espèces attendues dans la caisse.'}
    />
  )
}
