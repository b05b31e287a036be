/*
 * Shows one prescription, found by the id in the route, with its dispensed items and, if it allows
 * renewals, their card. The same query feeds the title, the header actions and the body. The host
 * may also answer that there is no such prescription, which gives an empty state and no actions.
 */
import { useQuery } from '@tanstack/react-query'
import { Receipt, RotateCw } from 'lucide-react'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { openPage, useRouteId } from '../../ui/navigation'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { isRenewable, mayLackRest, type PrescriptionView } from '../PrescriptionView'
import { DispensedItemsCard } from './DispensedItemsCard'
import { PrescriptionInfoCard } from './PrescriptionInfoCard'
import { RenewalsCard } from './RenewalsCard'
import { renewPrescription } from './renewPrescription'

/** One prescription that was served, and the way to serve it again. */
export function PrescriptionDetailScreen() {
  // A route without an id asks for 0 rather than leaving the query without a key.
  const id = useRouteId() ?? 0
  const prescription = useQuery({
    queryKey: [['prescriptions', 'sales', 'returns', 'users'], 'prescription', id],
    queryFn: () => host.prescriptions.find(id),
  })
  // Undefined while loading: the title is then just « Ordonnance », without a number.
  const view = prescription.data
  return (
    <OvPageScaffold
      title={['Ordonnance', view?.prescription.number].filter(Boolean).join(' ')}
      backRoute="/prescriptions"
      actions={view && <PrescriptionActions view={view} />}
    >
      <OvLoaded query={prescription} failure="Impossible de charger l'ordonnance">
        {view =>
          view ? (
            <div className="mx-auto flex max-w-215 flex-col gap-4 p-3">
              <PrescriptionInfoCard view={view} />
              <DispensedItemsCard view={view} />
              {view.prescription.renewals > 0 && <RenewalsCard prescriptionId={id} />}
            </div>
          ) : (
            <OvEmptyState pattern="centre" title="Ordonnance introuvable" />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * The link to the sale appears only if the view has one. Renewing and serving the rest share a
 * single button and the same call to `renewPrescription`, which gets the view and not which of the
 * two was meant. If both are possible, the renewal gives the label and the primary look.
 */
function PrescriptionActions({ view }: { view: PrescriptionView }) {
  const { sale } = view
  // Blocks the second button alone; going to the sale needs no waiting.
  const { busy, run } = useWork()
  return (
    <>
      {sale && <HeaderActionButton icon={Receipt} label="Voir la vente" action={() => openPage(`/sales/${sale.id}`)} />}
      {(isRenewable(view) || mayLackRest(view)) && (
        <HeaderActionButton
          icon={RotateCw}
          label={isRenewable(view) ? 'Renouveler' : 'Servir le reste'}
          primary={isRenewable(view)}
          busy={busy}
          action={() => run(() => renewPrescription(view))}
          data-testid="rx-renew"
        />
      )}
    </>
  )
}
