/*
 * Frames the product form with a title, a way back and header actions, and runs the work that
 * closes it. finish is the path for such work: it marks the page busy, waits, then announces the
 * success and leaves, or reports the failure and frees the page again. Deletion takes that path
 * once it is confirmed, and the body is handed the same function along with the busy state and the
 * ref for unsaved changes.
 */
import { Printer, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { host } from '../../app/page/host'
import { isRouteVisible } from '../../app/page/menuModel'
import { goBack, openPage } from '../../app/page/navigation'
import { OvPageScaffold } from '../../app/page/OvPageScaffold'
import { isRefused } from '../../app/Refused'
import { usePermissionSet } from '../../auth/page/useAuth'
import { OvButton } from '../../ui/OvButton'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { ProductFormBody } from './ProductFormBody'
import type { ProductForm } from './productForm'
import { useUnsavedChanges } from './useUnsavedChanges'

interface ProductFormPageProps {
  /** None for a new product. */
  id?: number
  opened: ProductForm
  isUnderReview: boolean
}

/** The frame of the form; typing redraws its body alone. */
export function ProductFormPage(product: ProductFormPageProps) {
  const { id } = product
  // A ref and not a state, so that setting it doesn't redraw the page. The hook below receives the
  // ref itself and can read its value at the moment it needs it.
  const hasChanges = useRef(false)
  const [busy, setBusy] = useState(false)
  useUnsavedChanges(hasChanges)

  /** Leaves the form once the work is done; false when it failed. */
  async function finish(work: Promise<unknown>, success: string): Promise<boolean> {
    setBusy(true)
    try {
      // The work is a promise, so it has already begun when finish is called; here it is only
      // waited for.
      await work
      showAppSnack(success)
      // Cleared before going back, so that leaving after a success doesn't count as leaving with
      // unsaved changes.
      hasChanges.current = false
      goBack('/products')
      return true
    } catch (error) {
      // A refusal carries a message that is shown as it stands; other errors get a prefix.
      showAppSnack(isRefused(error) ? error.message : `Erreur: ${(error as Error).message}`, { error: true })
      // Reset on failure alone. After a success the page stays busy while it is being left, which
      // keeps the delete button without an action.
      setBusy(false)
      return false
    }
  }

  async function remove(id: number) {
    // The host is called only after the confirmation, since the promise given to finish would
    // otherwise already be deleting.
    if (await confirmDeletion()) await finish(host.products.deleteProducts([id]), 'Produit supprimé')
  }

  return (
    <OvPageScaffold
      title={id === undefined ? 'Nouveau produit' : 'Modifier le produit'}
      backRoute="/products"
      actions={id !== undefined && <ProductActions id={id} remove={busy ? undefined : () => remove(id)} />}
    >
      <ProductFormBody {...product} hasChanges={hasChanges} busy={busy} finish={finish} />
    </OvPageScaffold>
  )
}

/**
 * Without remove, as while work is running, the delete button has no action. The label button
 * depends on whether its route is visible to the user.
 */
function ProductActions({ id, remove }: { id: number; remove?: () => void }) {
  const permissions = usePermissionSet()
  return (
    <>
      {isRouteVisible('/products/labels', permissions) && (
        <OvButton
          label="Étiquette"
          icon={Printer}
          variant="secondary"
          action={() => openPage(`/products/labels?ids=${id}`)}
          data-testid="print-label"
        />
      )}
      <OvButton label="Supprimer" icon={Trash2} variant="dangerGhost" action={remove} />
    </>
  )
}

const confirmDeletion = () =>
  showConfirmDialog({
    title: 'Supprimer le produit',
    icon: <OvIconBadge icon={Trash2} hue="slate" tone="err" size={52} />,
    message: 'Êtes-vous sûr de vouloir supprimer ce produit ?\n\nCette action est irréversible.',
    confirm: 'Supprimer',
    danger: true,
  })
