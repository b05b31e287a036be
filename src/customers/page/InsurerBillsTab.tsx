import { useQuery } from '@tanstack/react-query'
import { ChevronRight, FileText } from 'lucide-react'
import { formatCount, formatDate, plural } from '../../common/format'
import { host } from '../../link/page/host'
import { Icon } from '../../ui/Icon'
import { openPage } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { billState, type InsurerBillSummary, isSettled } from '../InsurerBill'
import { insurerDisplayName } from '../insurers'
import { insuranceTopics } from './insuranceTopics'
import { PressableCard } from './PressableCard'

export function InsurerBillsTab() {
  const bills = useQuery({ queryKey: [insuranceTopics, 'bills'], queryFn: () => host.insurerBills.bills() })
  return (
    <OvLoaded query={bills} failure="Lecture impossible">
      {bills =>
        bills.length > 0 ? (
          <div className="flex flex-col gap-2">
            {bills.map(bill => (
              <BillCard key={bill.bill.id} summary={bill} />
            ))}
          </div>
        ) : (
          <OvEmptyState pattern="corner" title="Aucun bordereau" text="Créez-en un depuis l'onglet « À facturer »." />
        )
      }
    </OvLoaded>
  )
}

function BillCard({ summary }: { summary: InsurerBillSummary }) {
  const { bill, insurer, count, billedAmount } = summary
  const details = [
    `${formatCount(count)} vente${plural(count)}`,
    `du ${formatDate(bill.periodFrom)} au ${formatDate(bill.periodTo)}`,
    bill.dueDate && !isSettled(summary) && `attendu avant le ${formatDate(bill.dueDate)}`,
  ]
  return (
    <PressableCard action={() => openPage(`/insurance/bills/${bill.id}`)} data-testid={`bill-${bill.id}`}>
      <OvIconBadge icon={FileText} hue="teal" size={40} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold text-strong">
          {insurerDisplayName(insurer)} · {bill.number}
        </span>
        <span className="block truncate body-13 text-muted tabular-nums">{details.filter(Boolean).join(' · ')}</span>
      </span>
      <span className="flex shrink-0 flex-col items-end gap-1">
        <OvMoneyText amount={billedAmount} size={16} />
        <OvChip {...billState(summary)} />
      </span>
      <Icon icon={ChevronRight} className="text-muted" />
    </PressableCard>
  )
}
