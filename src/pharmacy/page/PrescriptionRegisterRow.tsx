/*
 * Draws one prescription of the register as a single wide button that opens its page. The first
 * line holds the patient and the chips of its state, the second the number, time and prescriber,
 * the third the medicines with their list badges. The chips are separate tests on the same view,
 * so several can show at once.
 */
import { ChevronRight, FileText, FileWarning } from 'lucide-react'
import { PrescriptionListBadge } from '../../catalog/page/PrescriptionListBadge'
import { formatDateTime, formatQuantity } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { openPage } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { isCancelled, isRenewable, isReturned, type PrescriptionView, renewalsLeft } from '../PrescriptionView'

export function PrescriptionRegisterRow({ view }: { view: PrescriptionView }) {
  // An exemption is drafted with a null prescriberName, so the second line drops empty parts
  // before joining and no separator is left dangling. The medicines below take an id of their own
  // that shadows this one: it serves as their React key, while the press still opens the
  // prescription's id.
  const { id, number, patientName, prescriberName, exempted, createdAt, parentId } = view.prescription
  // Everything inside is a span, as HTML allows no block elements such as p or div within a
  // button.
  return (
    <button
      type="button"
      onClick={() => openPage(`/prescriptions/${id}`)}
      className="mb-2 flex w-full items-center gap-3 rounded-card border border-card bg-surface px-4 py-3 text-left hover:bg-surface-hovered"
      data-testid={`rx-${id}`}
    >
      <OvIconBadge icon={exempted ? FileWarning : FileText} hue="cyan" tone={exempted ? 'warn' : undefined} size={40} />
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="text-[14.5px] font-semibold wrap-anywhere text-strong">{patientName}</span>
          {exempted && <OvChip label="Sans ordonnance" tone="warn" />}
          {parentId !== null && <OvChip label="Renouvellement" />}
          {isRenewable(view) && <OvChip label={`${renewalsLeft(view)} à renouveler`} tone="info" />}
          {isCancelled(view) && <OvChip label="Vente annulée" tone="err" />}
          {isReturned(view) && <OvChip label="Rendu" tone="err" />}
        </span>
        <span className="mt-0.5 line-clamp-2 body-13 text-muted tabular-nums">
          {[number, formatDateTime(createdAt), prescriberName].filter(Boolean).join(' · ')}
        </span>
        <span className="mt-1 flex flex-wrap gap-x-4 gap-y-1 text-secondary">
          {view.items.map(({ id, quantity, productName, prescriptionList }) => (
            <span key={id} className="flex max-w-full items-center gap-1.5">
              <span className="truncate">
                {formatQuantity(quantity)} × {productName}
              </span>
              <PrescriptionListBadge list={prescriptionList} />
            </span>
          ))}
        </span>
      </span>
      <Icon icon={ChevronRight} className="text-muted" />
    </button>
  )
}
