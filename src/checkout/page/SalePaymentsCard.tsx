/*
 * Lists the payments of one sale and offers to revoke those that the host names as revocable. The
 * rows come from the sale's details, the revocable ones from a query of their own, and the two are
 * joined by payment id.
 */
import { useQuery } from '@tanstack/react-query'
import { Check, Undo2, Wallet } from 'lucide-react'
import { revokePayment } from '../../customers/page/revokePayment'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { toneColorPair } from '../../ui/tokens'
import type { SaleDetails } from '../host/SaleRepository'

export function SalePaymentsCard({ sale, payments, customer }: SaleDetails) {
  // Until the answer is there, or if it fails, the list is empty: the payments still show, but
  // none can be revoked.
  const { data = [] } = useQuery({
    queryKey: [['sales', 'session'], 'revocablePayments', sale.id],
    queryFn: () => host.credits.revocablePayments(sale.id),
  })
  // Keeps the whole answer under each payment id, because revokePayment takes the entry and not
  // just the id. If only payment 7 of 5 and 7 is in it, only 7 gets the button, and the lookup
  // behind that button can't miss.
  const revocable = new Map(data.map(paid => [paid.payment.id, paid]))
  return (
    <OvSectionCard>
      <OvSectionHeading icon={Wallet} hue="indigo" title="Paiements" />
      <ul className="mt-1.5 divide-y divide-divider">
        {payments.map(({ payment, method }) => (
          <li key={payment.id} className="flex min-h-14 items-center gap-3 py-2">
            <OvIconBadge icon={Check} hue="emerald" size={32} circle />
            <div className="min-w-0 flex-1 wrap-anywhere select-text">
              <div className="font-semibold">{method.name}</div>
              {payment.reference && <div className="font-mono body-12.5 text-muted">{payment.reference}</div>}
            </div>
            <OvMoneyText amount={payment.amount} size={16} color={toneColorPair('ok')} />
            {revocable.has(payment.id) && (
              <OvIconButton
                icon={Undo2}
                label="Annuler ce paiement"
                action={() => revokePayment(revocable.get(payment.id)!, customer?.name).catch(showFailure)}
              />
            )}
          </li>
        ))}
      </ul>
    </OvSectionCard>
  )
}
