/*
 * Lists the latest sales in a card, in the order received, with a button to the full list. Each
 * row is itself a button that opens its sale, and shows the customer, reference, time, total and a
 * chip for the payment. An empty list leaves only the notice and the heading.
 */
import { Receipt } from 'lucide-react'
import { saleDetailStatusChip } from '../../checkout/saleStatusChips'
import { formatMoney, relativeDateTimeLabel } from '../../common/format'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvMoneyText } from '../../ui/OvMoneyText'
import type { RecentSale } from '../DashboardStats'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'

export const RecentSales = ({ sales }: { sales: RecentSale[] }) => (
  <ReportSectionCard
    icon={Receipt}
    hue="officine"
    title="Dernières ventes"
    trailing={<OvButton label="Voir tout" variant="ghost" size="small" action={() => go('/sales')} />}
  >
    {sales.length === 0 && <ReportNotice text="Aucune vente pour le moment" />}
    <div className="divide-y divide-divider">
      {sales.map(sale => (
        <RecentSaleRow key={sale.id} {...sale} />
      ))}
    </div>
  </ReportSectionCard>
)

/**
 * A sale without a customer name is shown as a counter sale. The row takes the whole sale as its
 * props, so the chip can be given the same object.
 */
const RecentSaleRow = (sale: RecentSale) => (
  <button
    type="button"
    onClick={() => go(`/sales/${sale.id}`)}
    className="flex w-full items-center gap-2.5 py-2.25 text-left hover:bg-surface-hovered"
  >
    <span className="min-w-0 flex-1">
      <span className="block truncate body-13 font-semibold">{sale.customerName ?? 'Client comptoir'}</span>
      <span className="block truncate body-12 text-muted">
        {sale.reference} · {relativeDateTimeLabel(sale.createdAt)}
      </span>
    </span>
    <span className="flex flex-col items-end gap-1">
      <OvMoneyText amount={sale.total} size={14} />
      <PaymentChip {...sale} />
    </span>
  </button>
)

/**
 * Only a status of exactly 'paid' gets the green chip; any other one warns. The remainder is added
 * just when something is due, so a label never ends in a remainder of zero.
 */
function PaymentChip({ paymentStatus, dueAmount }: RecentSale) {
  const { label } = saleDetailStatusChip({ paymentStatus })
  if (paymentStatus === 'paid') return <OvChip label={label} tone="ok" />
  return <OvChip label={dueAmount > 0 ? `${label} · reste ${formatMoney(dueAmount)}` : label} tone="warn" />
}
