/*
 * Lists the medicines of one prescription, each with its list badge, order number, lots, returns
 * and quantity. The view is only read: a row gathers its details as small arrays of texts and
 * joins them, so that what is absent leaves no stray separator.
 */
import { Pill } from 'lucide-react'
import { PrescriptionListBadge } from '../../catalog/page/PrescriptionListBadge'
import { formatMonth, formatQuantity, plural } from '../../common/format'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import type { DispensedItem, PrescriptionView, SoldLot } from '../PrescriptionView'

export function DispensedItemsCard({ view }: { view: PrescriptionView }) {
  return (
    <OvSectionCard>
      <OvSectionHeading icon={Pill} hue="cyan" title="Médicaments délivrés" />
      <ul className="mt-2">
        {view.items.map(item => (
          <ItemRow key={item.id} item={item} />
        ))}
      </ul>
    </OvSectionCard>
  )
}

function ItemRow({ item }: { item: DispensedItem }) {
  const { returnedQuantity } = item
  // An array of one text or none, to be spread into the joined line. The quantity at the end of
  // the row is shown as the item holds it; nothing is subtracted for returns here.
  const returned = returnedQuantity > 0 ? [`${formatQuantity(returnedQuantity)} rendu${plural(returnedQuantity)}`] : []
  // lotText writes the number whatever it is, so a lot without one is dropped here, its expiry
  // date included.
  const lots = item.lots.flatMap(lot => (lot.batchNumber ? lotText(lot) : []))
  return (
    <li className="flex items-center gap-3 border-card py-3 not-first:border-t last:pb-0">
      <OvIconBadge icon={Pill} hue="cyan" size={36} />
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="font-semibold wrap-anywhere">{item.productName}</span>
          <PrescriptionListBadge list={item.prescriptionList} />
        </div>
        <div className="body-12.5 wrap-anywhere text-muted tabular-nums">
          {[`N° d'ordre ${item.id}`, ...lots, ...returned].join(' · ')}
        </div>
      </div>
      <span className="figure-16 shrink-0">× {formatQuantity(item.quantity)}</span>
    </li>
  )
}

/** "lot A12 (exp. 03/2027)" */
function lotText({ batchNumber, expiryDate }: SoldLot): string {
  // Without an expiry date the brackets go as well, which leaves "lot A12".
  return `lot ${batchNumber}${expiryDate ? ` (exp. ${formatMonth(expiryDate)})` : ''}`
}
