/*
 * Shows the inventories, with a card on top to go on with the active one, and creates new ones.
 * Creation goes in steps: a dialog makes the inventory and answers its id, a question offers to
 * start it, and only a successful start opens it. The card, the list rows and a fresh start all
 * lead to the same page.
 */
import { useQuery } from '@tanstack/react-query'
import { Plus, RefreshCw } from 'lucide-react'
import { formatCount, relativeDayLabel } from '../../common/format'
import type { Inventory } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { fromHere, go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvProgressBar } from '../../ui/OvProgressBar'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showDialog } from '../../ui/showDialog'
import { inventoryStatus } from './inventoryStatus'
import { NewInventoryDialog } from './NewInventoryDialog'

export function InventoriesScreen() {
  // The list and the active inventory are read under one key, so they are drawn and read again
  // together. If either call fails, the whole screen shows the failure.
  const inventories = useQuery({
    queryKey: [['inventories'], 'list'],
    queryFn: () => Promise.all([host.inventories.list(), host.inventories.active()]),
  })
  return (
    <OvPageScaffold
      title="Inventaires"
      backRoute="/dashboard"
      actions={
        <>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('inventories')} />
          <HeaderActionButton icon={Plus} label="Nouvel inventaire" primary action={createInventory} />
        </>
      }
    >
      <OvLoaded query={inventories} failure="Impossible de charger les inventaires">
        {([inventories, active]) =>
          inventories.length > 0 ? (
            <div className="flex flex-col gap-3 p-3">
              {active && <ActiveInventoryCard inventory={active} />}
              <OvSectionCard spacing={0} className="overflow-hidden">
                {inventories.map(inventory => (
                  <InventoryListRow key={inventory.id} inventory={inventory} />
                ))}
              </OvSectionCard>
            </div>
          ) : (
            <OvEmptyState
              title="Aucun inventaire"
              text="Créez votre premier inventaire"
              pattern="corner"
              action={<OvButton label="Nouvel inventaire" icon={Plus} variant="secondary" action={createInventory} />}
            />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/** Started at once if the user likes; otherwise it stays in the list as a draft. */
async function createInventory(): Promise<void> {
  // The inventory exists as soon as there is an id, so nothing that follows can lose it. No id
  // means that the dialog was closed without creating one.
  const id = await showDialog<number>(close => <NewInventoryDialog close={close} />)
  if (id === undefined) return
  const start = await showChoiceDialog(
    "Démarrer l'inventaire ?",
    [
      { label: 'Plus tard', variant: 'ghost' },
      { label: 'Démarrer', answer: true },
    ],
    "Voulez-vous démarrer l'inventaire maintenant ?\n\nCela va générer la liste des produits à compter.",
  )
  // Only the second button answers true. Choosing later, or closing the question, leaves the
  // inventory unstarted.
  if (!start) return
  // Called before the wait, since the user may have moved to another page by the time the start is
  // done.
  const leadOn = fromHere()
  try {
    // Opening waits for the start, as that is what makes the list of products to count. If it
    // fails, the page isn't opened and the error is shown.
    await host.inventories.start(id)
    leadOn(() => openInventory(id))
  } catch (error) {
    showFailure(error)
  }
}

const openInventory = (id: number) => go(`/inventory/${id}`)

/**
 * The icon is asked for by a fixed status, not taken from the inventory, as the card is only drawn
 * for the active one.
 */
function ActiveInventoryCard({ inventory }: { inventory: Inventory }) {
  // The bar takes a share from 0 to 1: 30 counted of 120 give 0.25. With no products the divisor
  // becomes 1, because 0 / 0 would be NaN.
  const { id, name, reference, totalCounted, totalProducts } = inventory
  return (
    <OvSectionCard spacing={16}>
      <div className="flex items-center gap-3">
        <OvIconBadge icon={inventoryStatus('in_progress').icon} hue="orange" tone="info" size={40} />
        <div className="min-w-0 flex-1">
          <div className="display-15">Inventaire en cours</div>
          <div className="truncate text-secondary">
            {name} ({reference})
          </div>
        </div>
        <OvButton label="Continuer" variant="secondary" action={() => openInventory(id)} />
      </div>
      <OvProgressBar label="Articles comptés" value={totalCounted / (totalProducts || 1)} className="mt-3" />
      <div className="mt-2 body-13 text-secondary tabular-nums">
        {formatCount(totalCounted)} / {formatCount(totalProducts)} articles comptés
      </div>
    </OvSectionCard>
  )
}

/**
 * One row of the list, whatever the status, which sets the icon, the chip and their tone. A press
 * anywhere opens the inventory, drafts included.
 */
function InventoryListRow({ inventory }: { inventory: Inventory }) {
  const { id, name, reference, totalCounted, totalProducts, createdAt } = inventory
  const { label, tone, icon } = inventoryStatus(inventory.status)
  // Shown only when there are products to count. An inventory without any would read 0/0, so its
  // detail is the reference alone.
  const counted = `${formatCount(totalCounted)}/${formatCount(totalProducts)}`
  return (
    <OvListRow
      leading={<OvIconBadge icon={icon} hue="orange" tone={tone} size={40} />}
      title={name}
      detail={totalProducts > 0 ? `${reference}  ·  ${counted} articles` : reference}
      trailing={
        <>
          <OvChip label={label} tone={tone} />
          <span className="body-12.5 text-muted">{relativeDayLabel(createdAt)}</span>
        </>
      }
      action={() => openInventory(id)}
    />
  )
}
