/*
 * Draws the main card of a sale: reference and status, customer, insurers' shares, prescription
 * and sold articles. The sale's details and its coverages come in as separate props, and each
 * record goes to a small component of its own. Nothing is fetched or kept as state here. The
 * coverage and prescription cards build their detail line alike: they list the optional parts,
 * drop the empty ones and join the rest, so a missing part leaves no stray separator.
 */
import { FileText, Package, Receipt, ShieldCheck, User } from 'lucide-react'
import { formatDate, formatDateTime, formatMoney, formatQuantity, formatUnitPrice, plural } from '../../common/format'
import { billedFor, type CoverageRow } from '../../customers/InsurerBill'
import { insurerDisplayName } from '../../customers/insurers'
import type { Prescription, SaleItem, SaleItemBatch } from '../../data/db/tables'
import { Icon } from '../../ui/Icon'
import { OvCallout } from '../../ui/OvCallout'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import type { SoldSale } from '../host/SalesHistory'
import { lotUseText } from '../lotUseText'
import { saleListStatusChip } from '../saleStatusChips'

interface SaleMainCardProps {
  sold: SoldSale
  /**
   * Empty while the coverages are still being read, so the card must do without them.
   */
  coverages: CoverageRow[]
}

export function SaleMainCard({ sold, coverages }: SaleMainCardProps) {
  // The lots are one flat list for the whole sale and are matched to their items by saleItemId
  // below. An item taken from two lots shows two lines; one without lots shows none.
  const { sale, items, customer, prescription, lots } = sold
  // The chip beside the heading counts lines, not units: a single line with a quantity of 10 is
  // one article.
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <header className="flex items-center gap-3">
        <OvIconBadge icon={Receipt} hue="officine" size={48} />
        <div className="min-w-0 flex-1 select-text">
          <h2 className="truncate display-20">{sale.reference}</h2>
          <p className="body-13 text-muted tabular-nums">{formatDateTime(sale.createdAt)}</p>
        </div>
        <OvChip {...saleListStatusChip(sale)} large />
      </header>
      {customer && <OvCallout icon={User} hue="rose" title={customer.name} text={customer.phone} />}
      {coverages.map(row => (
        <SaleCoverageCard key={row.coverage.id} row={row} />
      ))}
      {prescription && <SalePrescriptionCard prescription={prescription} />}
      <div className="flex items-center gap-3 border-t border-divider pt-4">
        <h3 className="display-15">Articles</h3>
        <OvChip label={`${items.length} article${plural(items.length)}`} dot={false} />
      </div>
      <ul className="-my-2 divide-y divide-divider">
        {items.map(item => (
          <SoldItem key={item.id} item={item} lots={lots.filter(({ saleItemId }) => saleItemId === item.id)} />
        ))}
      </ul>
    </OvSectionCard>
  )
}

function SaleCoverageCard({ row: { coverage, insurer } }: { row: CoverageRow }) {
  const { rate, patientName, memberNumber, voucherNumber, billId, rejectedAmount } = coverage
  // With member number 123, no voucher number, billId null and nothing rejected, this reads
  // "patient · N° 123 · à facturer". Only a billId of exactly null counts as still to be billed.
  const details = [
    patientName,
    memberNumber && `N° ${memberNumber}`,
    voucherNumber && `bon ${voucherNumber}`,
    billId === null ? 'à facturer' : 'sur bordereau',
    rejectedAmount > 0 && `refusé ${formatMoney(rejectedAmount)}`,
  ]
  // The rate is shown as it stands, before the percent sign, so it must be 80 for 80 % and not
  // 0.8. The amount is left to billedFor, not worked out from the rate here.
  return (
    <OvCallout
      icon={ShieldCheck}
      hue="teal"
      title={`${insurerDisplayName(insurer)} ${formatQuantity(rate)} %`}
      text={details.filter(Boolean).join(' · ')}
      trailing={<OvMoneyText amount={billedFor(coverage)} size={16} className="pr-2" />}
    />
  )
}

function SalePrescriptionCard({ prescription }: { prescription: Prescription }) {
  const { number, exempted, patientName, prescriberName, prescriberInfo, prescribedOn, notes } = prescription
  // For an exempted sale the notes are the reason for the exemption and are labelled so; otherwise
  // they stand as written.
  const details = [
    `Patient : ${patientName}`,
    prescribedOn && `du ${formatDate(prescribedOn)}`,
    prescriberInfo,
    notes && (exempted ? `Motif : ${notes}` : notes),
  ]
  return (
    <OvCallout
      icon={FileText}
      tone={exempted ? 'warn' : 'ok'}
      title={`${number} · ${exempted ? 'sans ordonnance, autorisé' : prescriberName}`}
      text={details.filter(Boolean).join(' · ')}
    />
  )
}

function SoldItem({ item, lots }: { item: SaleItem; lots: SaleItemBatch[] }) {
  // The line total is the recorded one. It isn't worked out again from quantity, unit price and
  // taxes, which are only shown beside it.
  return (
    <li className="flex items-center gap-3 py-2.5">
      <Icon icon={Package} className="text-muted" />
      <div className="min-w-0 flex-1 wrap-anywhere select-text">
        <div className="font-semibold">{item.productName}</div>
        <div className="body-13 text-muted tabular-nums">
          {formatQuantity(item.quantity)} x {formatUnitPrice(item.unitPrice)}
          {item.taxAmount > 0 && ` + ${formatMoney(item.taxAmount)} de taxes`}
        </div>
        {lots.map(lot => (
          <div key={lot.id} className="body-12 text-muted">
            {lotUseText(lot)}
          </div>
        ))}
      </div>
      <OvMoneyText amount={item.total} size={16} />
    </li>
  )
}
