import { MessageCircle } from 'lucide-react'
import { formatDate, formatMoney, plural } from '../../common/format'
import { go } from '../../ui/navigation'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvProgressBar } from '../../ui/OvProgressBar'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { toneColorPair } from '../../ui/tokens'
import { type CreditSale, daysSince } from '../CreditSale'
import { collectCreditPayment, remindCreditCustomer } from './creditActions'

/** A press anywhere opens the sale. */
export function CreditSaleCard({ sale }: { sale: CreditSale }) {
  const { id, reference, customerName, total, paidAmount, dueAmount, dueDate, createdAt } = sale
  const isOverdue = dueDate < new Date()
  const ink = toneColorPair(isOverdue ? 'err' : 'warn')
  const age = daysSince(createdAt)
  return (
    <OvSectionCard spacing={16} className="relative mb-2 flex flex-col gap-3 hover:bg-surface-hovered">
      <div className="flex items-center gap-3">
        <OvAvatar name={customerName ?? 'C'} size={40} />
        <div className="min-w-0 flex-1">
          <button
            type="button"
            className="line-clamp-2 text-left font-semibold wrap-anywhere text-strong after:absolute after:inset-0"
            onClick={() => go(`/sales/${id}`)}
          >
            {customerName ?? 'Client comptoir'}
          </button>
          <div className="flex flex-wrap items-center gap-2">
            <span className="font-mono body-12.5 text-muted">{reference}</span>
            <OvChip label={isOverdue ? 'En retard' : 'En cours'} tone={isOverdue ? 'err' : 'warn'} />
          </div>
        </div>
        <div className="shrink-0 text-right">
          <OvMoneyText amount={dueAmount} size={18} color={ink} />
          <div className="body-12.5 text-muted tabular-nums">sur {formatMoney(total)}</div>
        </div>
      </div>
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <div className="flex justify-between gap-2 pb-1 body-12.5 text-secondary tabular-nums">
            <span>Payé: {formatMoney(paidAmount)}</span>
            <span>{((paidAmount / total) * 100).toFixed(0)}%</span>
          </div>
          <OvProgressBar label="Part payée" value={paidAmount / total} tone={isOverdue ? 'err' : 'ok'} />
        </div>
        <OvIconButton
          icon={MessageCircle}
          label="Relancer par WhatsApp"
          action={() => remindCreditCustomer(sale)}
          className="relative"
          data-testid={`remind-${id}`}
        />
        <OvButton
          label="Encaisser"
          variant="secondary"
          action={() => collectCreditPayment(sale)}
          className="relative"
          data-testid={`collect-${id}`}
        />
      </div>
      <div className="body-12.5 text-muted tabular-nums">
        Vente du {formatDate(createdAt)} • il y a {age} jour{plural(age)}
        {' · '}
        {isOverdue ? (
          <span className="font-semibold" style={{ color: ink }}>
            Échue le {formatDate(dueDate)} · {daysSince(dueDate)} j de retard
          </span>
        ) : (
          `Échéance le ${formatDate(dueDate)}`
        )}
      </div>
    </OvSectionCard>
  )
}
