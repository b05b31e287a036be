/*
 * Invites to add the first product, with a button to the creation page for those who may manage
 * products.
 */
import { Plus } from 'lucide-react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'

/** In a shop that has no product yet. */
export function EmptyCatalogue() {
  // Without this right the action is false, and the text stands without its button.
  const canManage = usePermissionSet().allows('products.manage')
  return (
    <OvEmptyState
      pattern="corner"
      title="Aucun produit"
      text="Ajoutez vos articles pour commencer à vendre."
      action={canManage && <OvButton label="Ajouter un produit" icon={Plus} action={() => go('/products/create')} />}
    />
  )
}
