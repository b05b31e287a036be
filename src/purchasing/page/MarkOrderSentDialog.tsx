/*
 * Asks for an optional delivery day before an order is marked as sent, and hands the answer to its
 * caller through close; it saves nothing itself.
 */
import { useState } from 'react'
import { startOfDay } from '../../common/days'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'

interface MarkOrderSentDialogProps {
  /**
   * An answer means confirmed, even when its date is null; no answer means dismissed. Callers must
   * tell the two apart.
   */
  close: (answer?: { expectedAt: Date | null }) => void
}

export function MarkOrderSentDialog({ close }: MarkOrderSentDialogProps) {
  const [expectedAt, setExpectedAt] = useState<Date>()
  const today = startOfDay(new Date())
  // The last day that can be picked. From 29 February, the Date constructor rolls over to 1 March
  // of the next year.
  const inOneYear = new Date(today.getFullYear() + 1, today.getMonth(), today.getDate())
  return (
    <FormDialog
      title="Commande envoyée"
      width={420}
      confirm="Marquer comme envoyée"
      submit={() => close({ expectedAt: expectedAt ?? null })}
      close={() => close()}
      data-testid="order-send-ok"
    >
      <p>
        Transmettez-la par WhatsApp, e-mail ou avec le bon imprimé, puis marquez-la comme envoyée : ses quantités ne
        changeront plus.
      </p>
      <DateField
        label="Livraison attendue le (facultatif)"
        help={expectedAt ? undefined : 'Non précisée'}
        value={expectedAt}
        onChange={setExpectedAt}
        first={today}
        last={inOneYear}
        initial={startOfDay(today, 1)}
      />
    </FormDialog>
  )
}
