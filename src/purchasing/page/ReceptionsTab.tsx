/*
 * Shows the receptions as a list of cards, or an invitation to enter the first one when there are
 * none. A single query feeds the list, and each card opens the page of its purchase.
 */
import { useQuery } from '@tanstack/react-query'
import { Banknote, PackageCheck, Plus } from 'lucide-react'
import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvVirtualList } from '../../ui/OvVirtualList'
import type { PurchaseWithSupplier } from '../host/PurchasingRepository'
import { PurchaseTotal } from './PurchaseTotal'

/**
 * Defined outside the component, so the list is given the same function on each render.
 */
const idOf = ({ purchase }: PurchaseWithSupplier) => purchase.id

export function ReceptionsTab() {
  const receptions = useQuery({
    queryKey: [['purchases', 'suppliers'], 'all'],
    // Called without a supplier's id, it asks for the receptions of all suppliers, cash purchases
    // included.
    queryFn: () => host.purchases.listPurchases(),
  })
  return (
    <OvLoaded query={receptions} failure="Impossible de charger les réceptions">
      {receptions =>
        receptions.length > 0 ? (
          <OvVirtualList rows={receptions} keyOf={idOf} rowHeight={76} className="h-full pt-3">
            {reception => <ReceptionCard {...reception} />}
          </OvVirtualList>
        ) : (
          <OvEmptyState
            pattern="corner"
            title="Aucune réception"
            text="Enregistrez la marchandise reçue : le stock et le prix d'achat sont mis à jour automatiquement."
            action={
              <OvButton
                label="Nouvelle réception"
                icon={Plus}
                variant="secondary"
                action={() => openPage('/purchases/new')}
              />
            }
          />
        )
      }
    </OvLoaded>
  )
}

function ReceptionCard({ purchase, supplier }: PurchaseWithSupplier) {
  const { id, reference, createdAt, invoiceNumber } = purchase
  // A missing invoice number leaves an empty entry, which is filtered out before joining, so no
  // separator is left dangling. With the number 482, the detail ends in "Facture 482"; without
  // one, it ends in the date.
  const details = [reference, formatDateTime(createdAt), invoiceNumber && `Facture ${invoiceNumber}`]
  // A purchase without a supplier is a cash purchase: it gets the banknote icon and a fixed title
  // in place of the name.
  return (
    <OvListRow
      card
      className="mb-2"
      leading={<OvIconBadge icon={supplier ? PackageCheck : Banknote} hue="sky" size={40} />}
      title={supplier?.name ?? 'Achat comptant'}
      detail={details.filter(Boolean).join('  ·  ')}
      trailing={<PurchaseTotal purchase={purchase} size={16} />}
      action={() => openPage(`/purchases/${id}`)}
    />
  )
}
