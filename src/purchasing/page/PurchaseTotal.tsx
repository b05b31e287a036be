/*
 * Shows a purchase's total beside its payment chip, greying the amount of a cancelled purchase,
 * which is still displayed in full.
 */
import type { Purchase } from '../../data/db/tables'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { PaymentStatusChip } from './PaymentStatusChip'

interface PurchaseTotalProps {
  purchase: Purchase
  size: number
}

export const PurchaseTotal = ({ purchase: { total, paymentStatus }, size }: PurchaseTotalProps) => (
  <>
    <OvMoneyText amount={total} size={size} color={paymentStatus === 'cancelled' ? 'var(--disabled)' : undefined} />
    <PaymentStatusChip status={paymentStatus} />
  </>
)
