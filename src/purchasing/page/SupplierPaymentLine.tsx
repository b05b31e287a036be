/*
 * Draws one payment made to a supplier, with an undo button if the host still allows revoking it.
 * The payment itself comes from the caller; the method's name and the list of revocable payments
 * are looked up here. The line does not wait for that list: the button joins it later.
 */
import { useQuery } from '@tanstack/react-query'
import { Banknote, Undo2 } from 'lucide-react'
import { formatDateTime, formatMoney } from '../../common/format'
import type { Supplier, SupplierPayment } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { usePaymentMethods } from '../../settings/page/usePaymentMethods'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { revokeSupplierPayment } from './revokeSupplierPayment'

interface SupplierPaymentLineProps {
  payment: SupplierPayment
  /** None of a purchase that was paid at once. */
  supplier: Supplier | null
  /** Also what was still owed afterwards. */
  withBalance?: boolean
}

export function SupplierPaymentLine({ payment, supplier, withBalance }: SupplierPaymentLineProps) {
  // The balance is printed without its sign and the word tells the direction: -1500 reads "Avoir"
  // with 1500, while 0 and above read "Reste".
  const { id, paymentMethodId, amount, createdAt, reference, balanceAfter } = payment
  const method = usePaymentMethods().find(method => method.id === paymentMethodId)
  const details = [method?.name ?? '', formatDateTime(createdAt), ...(reference ? [reference] : [])]
  // The key holds the supplier's id, not the payment's, so all lines of one supplier share a
  // single cached answer. With no supplier the query is disabled, which is why the non-null
  // assertion holds, and the empty default keeps the undo button hidden.
  const { data: revocable = [] } = useQuery({
    queryKey: [['purchases', 'suppliers'], 'revocable', supplier?.id],
    queryFn: () => host.supplierPaymentRevocations.revocable(supplier!.id),
    enabled: supplier !== null,
  })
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
      {supplier && revocable.includes(id) && (
        <OvIconButton
          icon={Undo2}
          label="Annuler ce paiement"
          action={() => revokeSupplierPayment(payment, supplier).catch(showFailure)}
          data-testid={`revoke-${id}`}
        />
      )}
    </div>
  )
}
