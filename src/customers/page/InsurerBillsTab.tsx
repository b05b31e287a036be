/*
 * Lists the bills made out to insurers, one card per bill, and opens the page of the one that is
 * pressed. A single query brings summaries that hold the bill, its insurer, the number of sales
 * and the billed amount, so a card is drawn without a call of its own. An empty list gives way to
 * a text that sends the user to the tab where bills are made.
 */
import { useQuery } from '@tanstack/react-query'
import { FileText } from 'lucide-react'
import { formatCount, formatDate, plural } from '../../common/format'
import { host } from '../../link/page/host'
import { GrowingList } from '../../ui/GrowingList'
import { openPage } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { billState, type InsurerBillSummary, isSettled } from '../InsurerBill'
import { insurerDisplayName } from '../insurers'
import { insuranceTopics } from './insuranceTopics'

export function InsurerBillsTab() {
  // The key starts with the same insuranceTopics as the queries for sales still to bill, and
  // 'bills' keeps this result apart from theirs in the cache.
  const bills = useQuery({ queryKey: [insuranceTopics, 'bills'], queryFn: () => host.insurerBills.bills() })
  return (
    <OvLoaded query={bills} failure="Lecture impossible">
      {bills =>
        bills.length > 0 ? (
          <div className="flex flex-col gap-2">
            <GrowingList items={bills}>{bill => <BillCard key={bill.bill.id} summary={bill} />}</GrowingList>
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
  // The last entry is falsy when the bill has no due date or is settled, and filter(Boolean) drops
  // it before joining, so no stray separator is left: three parts for an open bill with a due
  // date, two otherwise.
  const details = [
    `${formatCount(count)} vente${plural(count)}`,
    `du ${formatDate(bill.periodFrom)} au ${formatDate(bill.periodTo)}`,
    bill.dueDate && !isSettled(summary) && `attendu avant le ${formatDate(bill.dueDate)}`,
  ]
  return (
    <OvListRow
      card
      leading={<OvIconBadge icon={FileText} hue="teal" size={40} />}
      title={`${insurerDisplayName(insurer)} · ${bill.number}`}
      detail={details.filter(Boolean).join(' · ')}
      trailing={
        <>
          <OvMoneyText amount={billedAmount} size={16} />
          <OvChip {...billState(summary)} />
        </>
      }
      action={() => openPage(`/insurance/bills/${bill.id}`)}
      data-testid={`bill-${bill.id}`}
    />
  )
}
