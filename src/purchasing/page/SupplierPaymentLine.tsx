import { Banknote } from 'lucide-react'
import { formatDateTime, formatMoney } from '../../common/format'
import type { SupplierPayment } from '../../data/db/tables'
import { usePaymentMethods } from '../../settings/page/usePaymentMethods'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'

interface SupplierPaymentLineProps {
  payment: SupplierPayment
  /** Also what was still owed afterwards. */
  withBalance?: boolean
}

export function SupplierPaymentLine({ payment, withBalance }: SupplierPaymentLineProps) {
  const { paymentMethodId, amount, createdAt, reference, balanceAfter } = payment
  const method = usePaymentMethods().find(({ id }) => id === paymentMethodId)
  const details = [method?.name ?? '', formatDateTime(createdAt), ...(reference ? [reference] : [])]
  return (
    <div className="flex items-center gap-3 py-2.5 [contain-intrinsic-height:auto_62px] [content-visibility:auto]">
      <OvIconBadge icon={Banknote} hue="officine" tone="ok" size={36} />
      <div className="min-w-0 flex-1">
        <OvMoneyText amount={amount} size={15} />
        <div className="line-clamp-2 body-12.5 whitespace-pre-wrap text-muted">{details.join('  ·  ')}</div>
      </div>
      {withBalance && (
        <span className="shrink-0 body-12.5 text-secondary">
          {balanceAfter < 0 ? 'Avoir' : 'Reste'} {formatMoney(Math.abs(balanceAfter))}
        </span>
      )}
    </div>
  )
}
