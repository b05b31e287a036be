/*
 * Turns a payment status into a coloured chip; whatever isn't paid, cancelled or partial is shown
 * as unpaid.
 */
import type { Purchase } from '../../data/db/tables'
import { OvChip } from '../../ui/OvChip'

export function PaymentStatusChip({ status }: { status: Purchase['paymentStatus'] }) {
  if (status === 'paid') return <OvChip label="Payé" tone="ok" />
  if (status === 'cancelled') return <OvChip label="Annulée" tone="neutral" />
  if (status === 'partial') return <OvChip label="Partiel" tone="warn" />
  return <OvChip label="Non payé" tone="err" />
}
