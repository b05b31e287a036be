/*
 * Turns a sale's status into a label and a tone, where a cancelled sale takes precedence over its
 * payment status.
 */
import type { Sale } from '../data/db/tables'
import type { OvTone } from '../ui/tokens'

interface StatusChip {
  label: string
  tone: OvTone
}

/**
 * Keyed by any string, so the compiler reports no status that lacks an entry; such a one shows its
 * raw text, in neutral.
 */
const paymentChips: Record<string, StatusChip> = {
  paid: { label: 'Payé', tone: 'ok' },
  partial: { label: 'Partiel', tone: 'warn' },
  pending: { label: 'En attente', tone: 'warn' },
  refunded: { label: 'Remboursé', tone: 'neutral' },
  cancelled: { label: 'Annulée', tone: 'err' },
}

/** How far a sale is paid. */
export const saleDetailStatusChip = ({ paymentStatus }: Pick<Sale, 'paymentStatus'>): StatusChip =>
  paymentChips[paymentStatus] ?? { label: paymentStatus, tone: 'neutral' }

/** That it was cancelled says more. */
export const saleListStatusChip = (sale: Pick<Sale, 'status' | 'paymentStatus'>): StatusChip =>
  sale.status === 'cancelled' ? { label: 'Annulée', tone: 'err' } : saleDetailStatusChip(sale)
