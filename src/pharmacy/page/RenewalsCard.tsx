/*
 * Lists the renewals served on one prescription, as buttons that open the page of the renewal
 * pressed. The card asks the host through React Query and leaves loading and failure to OvLoaded,
 * which hands the rows to the function inside. A renewal is a PrescriptionView like any other, so
 * the same functions as in the register judge whether it was cancelled or returned.
 */
import { useQuery } from '@tanstack/react-query'
import { RotateCw } from 'lucide-react'
import { formatDateTime, formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { Icon } from '../../ui/Icon'
import { openPage } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { isCancelled, isReturned, type PrescriptionView } from '../PrescriptionView'

export function RenewalsCard({ prescriptionId }: { prescriptionId: number }) {
  // The id in the key keeps the cached lists of two prescriptions apart. Sales and returns are
  // named beside prescriptions, since the rows also show what was cancelled or returned.
  const renewals = useQuery({
    queryKey: [['prescriptions', 'sales', 'returns'], 'renewals', prescriptionId],
    queryFn: () => host.prescriptions.renewalsOf(prescriptionId),
  })
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading icon={RotateCw} hue="cyan" title="Renouvellements" />
      <OvLoaded query={renewals} failure="Impossible de charger les renouvellements">
        {renewals =>
          renewals.length > 0 ? (
            renewals.map(renewal => <RenewalRow key={renewal.prescription.id} renewal={renewal} />)
          ) : (
            <p className="body-13 text-muted">Aucun renouvellement servi.</p>
          )
        }
      </OvLoaded>
    </OvSectionCard>
  )
}

/**
 * The two chips are tested apart, so a row can carry both. The medicines are joined into one text
 * with commas, which wraps instead of being cut.
 */
function RenewalRow({ renewal }: { renewal: PrescriptionView }) {
  const { id, number, createdAt } = renewal.prescription
  return (
    <button
      type="button"
      onClick={() => openPage(`/prescriptions/${id}`)}
      className="-mx-2 flex w-[calc(100%+16px)] items-center gap-3 rounded-control px-2 py-2.5 text-left hover:bg-surface-hovered"
    >
      <Icon icon={RotateCw} className="text-muted" />
      <span className="min-w-0 flex-1">
        <span className="block font-semibold tabular-nums">
          {number} · {formatDateTime(createdAt)}
        </span>
        <span className="block body-13 wrap-anywhere text-muted">
          {renewal.items.map(item => `${formatQuantity(item.quantity)} × ${item.productName}`).join(', ')}
        </span>
      </span>
      {isCancelled(renewal) && <OvChip label="Annulé" tone="err" />}
      {isReturned(renewal) && <OvChip label="Rendu" tone="err" />}
    </button>
  )
}
