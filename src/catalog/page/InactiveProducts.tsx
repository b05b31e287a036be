/*
 * Draws a button with the number of deactivated products, which opens a dialog listing them. Each
 * row leads to the product's edit page, where it can be put back on sale.
 */
import { useQuery } from '@tanstack/react-query'
import { Package } from 'lucide-react'
import { formatCount, plural } from '../../common/format'
import { host } from '../../link/page/host'
import { GrowingList } from '../../ui/GrowingList'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvListRow } from '../../ui/OvListRow'
import { showDialog } from '../../ui/showDialog'

/** Leads to what is no longer sold: it is in no other list, and can be sold again. */
export function InactiveProducts() {
  // An empty list stands in until the answer arrives, so loading and having none look alike: no
  // button at all.
  const { data: products = [] } = useQuery({
    queryKey: [['catalogue'], 'inactive'],
    queryFn: () => host.products.inactiveProducts(),
  })
  if (products.length === 0) return null
  // The dialog lists the products as they were when the button was pressed, since its content
  // closes over that drawing's array.
  const showProducts = () =>
    showDialog(close => (
      <OvDialog
        title="Produits désactivés"
        icon={<OvIconBadge icon={Package} hue="slate" size={52} />}
        width={480}
        onClose={close}
        actions={<OvButton label="Fermer" variant="ghost" action={close} />}
      >
        <p className="-mt-2 mb-4 text-center">Ouvrez une fiche pour remettre l'article en vente.</p>
        <div role="toolbar" aria-label="Produits" onKeyDown={moveWithArrows}>
          <GrowingList items={products}>
            {({ id, name, sku }) => (
              <OvListRow key={id} title={name} detail={sku} action={() => openPage(`/products/${id}/edit`)} />
            )}
          </GrowingList>
        </div>
      </OvDialog>
    ))
  // Counts the same array that the dialog lists, so the two agree when it opens.
  const label = `${formatCount(products.length)} désactivé${plural(products.length)}`
  return <OvButton label={label} variant="ghost" size="small" action={showProducts} />
}
