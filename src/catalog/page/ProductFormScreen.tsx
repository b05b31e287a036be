/*
 * Opens the product named by the route, or a new one when there is no id, and chooses what to
 * show: the form, a refusal with a way back, or the loading and failure states. The form needs
 * both the opened product and the price types. A single lastWork is shared by the body and the
 * deletion, and while it is busy the delete button has no action.
 */
import { Printer, Trash2 } from 'lucide-react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { isRefused } from '../../link/Refused'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { goBack, openPage, useRouteId } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvLoading } from '../../ui/OvLoading'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { useLastWork } from '../../ui/useLastWork'
import { CatalogueLoaded } from './CatalogueLoaded'
import { whatIsExpected } from './deleteProducts'
import { ProductFormBody } from './ProductFormBody'
import { usePriceTypes } from './useCatalogue'
import { useProductOpening } from './useProductOpening'

/** Creates a product or, with an id in the address, edits one. Typing redraws the body of the form alone. */
export function ProductFormScreen() {
  const id = useRouteId()
  const opening = useProductOpening(id)
  // An empty list counts as not loaded yet. The form then waits even if the product has arrived,
  // and CatalogueLoaded takes its place below.
  const hasPriceTypes = usePriceTypes().length > 0
  const lastWork = useLastWork(showFailure)

  async function deleteProductFromForm(id: number) {
    // Asked before the work starts, so the page isn't busy while the dialog is open and a declined
    // deletion has nothing to undo.
    if (!(await confirmDeletion(id))) return
    await lastWork.finish(async () => {
      // If this is rejected, neither the message nor the step that leaves the form is reached.
      await host.products.deleteProducts([id])
      showAppSnack('Produit supprimé')
      return () => goBack('/products')
    })
  }

  // The header actions wait for the opened product, so an id that is refused or still loading
  // offers nothing to print or delete. A refusal shows its own message, while other failures fall
  // through to OvLoaded with a general one.
  return (
    <OvPageScaffold
      title={id === undefined ? 'Nouveau produit' : 'Modifier le produit'}
      backRoute="/products"
      actions={
        id !== undefined &&
        opening.data && <ProductActions id={id} remove={lastWork.busy ? undefined : () => deleteProductFromForm(id)} />
      }
    >
      {/* What has been typed stays, even when the product can't be read again. */}
      {opening.data && hasPriceTypes ? (
        <ProductFormBody id={id} {...opening.data} lastWork={lastWork} />
      ) : isRefused(opening.error) ? (
        <OvEmptyState
          pattern="centre"
          title={opening.error.message}
          action={<OvButton label="Retour" variant="secondary" action={() => goBack('/products')} />}
        />
      ) : (
        <OvLoaded query={opening} failure="Impossible de charger le produit">
          {() => (
            <CatalogueLoaded failure="Impossible de charger les produits">
              <OvLoading />
            </CatalogueLoaded>
          )}
        </OvLoaded>
      )}
    </OvPageScaffold>
  )
}

/**
 * The label button appears only if its route is visible with the user's permissions; the delete
 * button stays in place and merely loses its action when remove is undefined.
 */
function ProductActions({ id, remove }: { id: number; remove?: () => void }) {
  const permissions = usePermissionSet()
  return (
    <>
      {isRouteVisible('/products/labels', permissions) && (
        <HeaderActionButton
          label="Étiquette"
          icon={Printer}
          action={() => openPage(`/products/labels?ids=${id}`)}
          data-testid="print-label"
        />
      )}
      <HeaderActionButton label="Supprimer" icon={Trash2} danger="ghost" action={remove} />
    </>
  )
}

/**
 * The dialog opens only once whatIsExpected has answered, and if that fails, nothing is asked or
 * deleted. Its text is joined straight to the last sentence, so it has to bring its own space or
 * line break.
 */
const confirmDeletion = async (id: number) =>
  showConfirmDialog({
    title: 'Supprimer le produit',
    icon: <OvIconBadge icon={Trash2} hue="slate" tone="err" size={52} />,
    message: `Êtes-vous sûr de vouloir supprimer ce produit ?\n\nCette action est irréversible.${await whatIsExpected([id])}`,
    confirm: 'Supprimer',
    danger: true,
  })
