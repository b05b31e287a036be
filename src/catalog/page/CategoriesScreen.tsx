/*
 * Lists the categories as tiles and lets those who hold products.manage create, edit and delete
 * them. The screen asks for the permission once and hands it down as canManage, so header, empty
 * state and tiles agree. Creating and editing share one dialog, opened through openForm with or
 * without a category. Deleting first asks the host how many products are concerned, then asks the
 * user. Nothing here changes the list itself: it is drawn from what useCategories returns.
 */
import clsx from 'clsx'
import { Pencil, Plus, Trash2 } from 'lucide-react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { plural } from '../../common/format'
import type { Category } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showDialog } from '../../ui/showDialog'
import { hueForColorHex } from '../hueForColorHex'
import { besideControls } from './besideControls'
import { CatalogueLoaded } from './CatalogueLoaded'
import { CategoryFormDialog } from './CategoryFormDialog'
import { guessCategoryStyle } from './guessCategoryStyle'
import { useCategories } from './useCatalogue'

export function CategoriesScreen() {
  const canManage = usePermissionSet().allows('products.manage')
  return (
    <OvPageScaffold
      title="Catégories"
      backRoute="/dashboard"
      actions={
        canManage && <HeaderActionButton icon={Plus} label="Nouvelle catégorie" primary action={() => openForm()} />
      }
    >
      <CatalogueLoaded failure="Impossible de charger les catégories">
        <CategoryTiles canManage={canManage} />
      </CatalogueLoaded>
    </OvPageScaffold>
  )
}

/**
 * Sits inside CatalogueLoaded, so it is first drawn when the catalogue has begun to arrive, and
 * the empty state does not flash up during the first load.
 */
function CategoryTiles({ canManage }: { canManage: boolean }) {
  const categories = useCategories()
  if (categories.length === 0) {
    return (
      <OvEmptyState
        pattern="corner"
        title="Aucune catégorie"
        text="Regroupez vos articles pour les retrouver vite en caisse."
        action={
          canManage && (
            <OvButton label="Créer une catégorie" icon={Plus} variant="secondary" action={() => openForm()} />
          )
        }
      />
    )
  }
  return (
    <div className="@container p-3">
      <p className="px-1 pb-3 text-secondary">
        {categories.length} catégorie{plural(categories.length)}
      </p>
      <ul className="grid gap-3 @min-[532px]:grid-cols-2 @min-[880px]:grid-cols-3 @min-[1190px]:grid-cols-4 @min-[1489px]:grid-cols-5">
        {categories.map(category => (
          <CategoryTile key={category.id} category={category} canManage={canManage} />
        ))}
      </ul>
    </div>
  )
}

/**
 * Without the right to manage, a tile has no click handler, no hover colour and no buttons: it
 * only informs. With it, the whole tile opens the form, and besideControls wraps that handler
 * because the tile also holds buttons of its own.
 */
function CategoryTile({ category, canManage }: { category: Category; canManage: boolean }) {
  const { name, description, color } = category
  // One function for the tile and its pencil button, so that both open the same form, and the
  // keyboard reaches it through the button.
  const edit = () => openForm(category)
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: its first button does the same
    <li
      onClick={canManage ? besideControls(edit) : undefined}
      className={clsx(
        'flex h-21 items-center gap-3 rounded-card border border-card bg-surface pr-2 pl-3.5 touch:h-23',
        canManage && 'hover:bg-surface-hovered',
      )}
    >
      <OvIconBadge icon={guessCategoryStyle(name)} hue={hueForColorHex(color)} size={44} />
      <div className="min-w-0 flex-1 leading-[1.25] wrap-anywhere">
        <div className="line-clamp-2 font-bold">{name}</div>
        {description && <div className="mt-0.5 line-clamp-2 body-12.5 text-muted">{description}</div>}
      </div>
      {canManage && (
        <div className="flex shrink-0">
          <OvIconButton icon={Pencil} label={`Modifier ${name}`} action={edit} />
          <OvIconButton
            icon={Trash2}
            label={`Supprimer ${name}`}
            color="var(--error-text)"
            action={() => confirmDelete(category)}
          />
        </div>
      )}
    </li>
  )
}

/**
 * Declared below the components that use it, which works because they call it only on a click,
 * long after the module has been evaluated.
 */
const openForm = (edited?: Category) => showDialog(close => <CategoryFormDialog edited={edited} close={close} />)

/**
 * Every step that can fail is inside the try: a failed count shows its error before any question
 * is put, and a failed deletion shows it after the confirmation.
 */
async function confirmDelete({ id, name }: Category): Promise<void> {
  try {
    // Asked on each attempt and not taken from the page, so the question names the host's present
    // figure.
    const count = await host.categories.productCount(id)
    const products = `Ses ${count} produit${plural(count)} restent en vente, sans catégorie.`
    // With 3 products the sentence about them follows the question; with 0 it is left out.
    const message = `Supprimer « ${name} » ?${count > 0 ? ` ${products}` : ''}`
    if (await confirmRemoval({ title: 'Supprimer la catégorie', message })) await host.categories.delete(id)
  } catch (error) {
    showFailure(error)
  }
}
