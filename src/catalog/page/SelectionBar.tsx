/*
 * Floats a bar with the number of ticked products and the actions open to this user: printing
 * labels, deleting, and clearing the selection. The permissions decide which of the first two
 * appear. The selection belongs to the parent, which passes the ids and the function that empties
 * it.
 */
import { Tags, Trash2, X } from 'lucide-react'
import { useRef } from 'react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatCount, plural } from '../../common/format'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvIconButton } from '../../ui/OvIconButton'
import { useBarInset } from '../../ui/useBottomInset'
import { deleteSelectedProducts } from './deleteProducts'

/** What can be done with the ticked products; floats over the foot of the table. */
export function SelectionBar({ ids, clear }: { ids: number[]; clear: () => void }) {
  const permissions = usePermissionSet()
  const bar = useRef<HTMLDivElement>(null)
  useBarInset(bar)

  async function remove() {
    // A cancelled or failed deletion answers false, and the products stay ticked for another try.
    if (await deleteSelectedProducts(ids)) clear()
  }

  // The outer strip spans the width and lets presses through to the table; only the card itself
  // takes them. Labels get the ids in the address, as in ids=4,9.
  return (
    <div ref={bar} className="pointer-events-none absolute inset-x-3 bottom-5 flex justify-center">
      <OvGlassCard strong spacing={10} className="pointer-events-auto flex items-center gap-2">
        <span className="px-2 font-semibold tabular-nums">
          {formatCount(ids.length)} produit{plural(ids.length)} sélectionné{plural(ids.length)}
        </span>
        {isRouteVisible('/products/labels', permissions) && (
          <OvButton
            label="Imprimer les étiquettes"
            icon={Tags}
            variant="secondary"
            action={() => openPage(`/products/labels?ids=${ids.join(',')}`)}
          />
        )}
        {permissions.allows('products.manage') && (
          <OvButton label="Supprimer" icon={Trash2} variant="dangerGhost" action={remove} />
        )}
        <OvIconButton icon={X} label="Tout désélectionner" action={clear} />
      </OvGlassCard>
    </div>
  )
}
