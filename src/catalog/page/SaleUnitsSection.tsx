/*
 * Lists the smaller units a product is sold by and lets the user add, edit, remove or open them.
 * Two queries feed the section: the units below the product, and the pack it belongs to when it is
 * itself a unit. The section opens the dialog for all its rows, since it knows which parent price
 * to pass: the one in the form or a saved one. Each row opens packs by itself and offers to undo
 * that from a toast.
 */
import { queryOptions, useQuery } from '@tanstack/react-query'
import { Info, PackageOpen, Pencil, Plus, Split, Trash2 } from 'lucide-react'
import { memo } from 'react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { formatQuantity, formatUnitPrice } from '../../common/format'
import { host, recordUnder, useRecording } from '../../link/page/host'
import { showFailure, showRefusal } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showDialog } from '../../ui/showDialog'
import { showToast } from '../../ui/showToast'
import type { SaleUnitInfo } from '../host/PackService'
import { SaleUnitDialog } from './SaleUnitDialog'

/**
 * The product id is part of the key, so the units of different products are cached apart.
 */
export const saleUnitsOf = (productId: number) =>
  queryOptions({
    queryKey: [['catalogue', 'lots'], 'saleUnits', productId],
    queryFn: () => host.packs.saleUnitsOf(productId),
  })

/**
 * Has data when the product is itself a unit of something larger; the section then names that
 * parent instead of the introductory text.
 */
export const parentPackOf = (productId: number) =>
  queryOptions({
    queryKey: [['catalogue'], 'parentPack', productId],
    queryFn: () => host.packs.parentOf(productId),
  })

interface SaleUnitsSectionProps {
  productId: number
  /** As it stands in the form, saved or not. */
  price: number
}

/** The smaller units that a product is sold by, on its form. What is done here is done at once. */
export const SaleUnitsSection = memo(({ productId, price }: SaleUnitsSectionProps) => {
  const units = useQuery(saleUnitsOf(productId))
  const box = useQuery(parentPackOf(productId))

  // The product's own price comes from the form, so that a price not saved yet already counts in
  // the suggestion. Any other parent, such as a unit that is divided again, has its saved price
  // loaded first. If that load fails no dialog opens, and the callers show the failure.
  async function openSaleUnitDialog(parentId: number, edited?: SaleUnitInfo): Promise<void> {
    const parentPrice = parentId === productId ? price : await savedPriceOf(parentId)
    showDialog(close => <SaleUnitDialog parentId={parentId} parentPrice={parentPrice} edited={edited} close={close} />)
  }

  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading
        icon={Split}
        hue="orange"
        title="Vente à l'unité"
        trailing={
          <OvButton
            label="Ajouter une unité"
            icon={Plus}
            variant="secondary"
            size="small"
            action={() => openSaleUnitDialog(productId).catch(showFailure)}
            data-testid="add-pack"
          />
        }
      />
      {units.error && <p className="text-error-text">Erreur : {units.error.message}</p>}
      {box.data ? (
        <OvCallout
          icon={Info}
          tone="info"
          title={`Cet article est une unité de « ${box.data.parent.name} » (${box.data.pack.factor} par conditionnement). Son stock se remplit en ouvrant une boîte à la vente.`}
        />
      ) : (
        !units.data?.length && (
          <p className="text-muted">
            Plaquette, comprimé, sachet… La caisse ouvre une boîte quand il en manque ; le lot et la date suivent.
          </p>
        )
      )}
      <div className="divide-y divide-card empty:hidden">
        {units.data?.map(unit => (
          <SaleUnitRow
            key={unit.pack.id}
            unit={unit}
            isDirect={unit.pack.parentId === productId}
            openDialog={(parentId, edited) => openSaleUnitDialog(parentId, edited).catch(showFailure)}
          />
        ))}
      </div>
    </OvSectionCard>
  )
})

interface SaleUnitRowProps {
  unit: SaleUnitInfo
  /** It comes out of the product itself, not out of another unit. */
  isDirect: boolean
  /**
   * Without a unit to edit, the dialog creates a new one under that parent.
   */
  openDialog: (parentId: number, edited?: SaleUnitInfo) => void
}

function SaleUnitRow({ unit, isDirect, openDialog }: SaleUnitRowProps) {
  const recording = useRecording()
  // The quantity available may be infinite; the row then leaves that part of its text out.
  const { pack, product, price, sellable, available } = unit

  // Opens one pack after the permission was given, and ends quietly when it wasn't. The permission
  // is asked for under the key of the same recording that then carries out the opening.
  async function openPackFromSection() {
    if (!(await requirePermission('stock.adjust', 'Ouvrir un conditionnement', recording.key))) return
    const { boxName, openedLots } = await recording.packs.openPack(pack.id)
    // The undo is an action of its own, so it gets a new key instead of the one of the opening.
    // The key is made once per opening, outside closePack, so a repeated press on the same toast
    // uses the same key.
    const closing = recordUnder(crypto.randomUUID())
    async function closePack() {
      if (await requirePermission('stock.adjust', "Annuler l'ouverture", closing.key)) {
        // Hands back the very lots that the opening reported, so the undo concerns those and not
        // whichever lots are there by then.
        await closing.packs.closePack(pack.id, openedLots)
      }
    }
    showToast(`1 × ${boxName} ouvert`, {
      detail: `${pack.factor} × ${pack.label} de plus en stock`,
      tone: 'ok',
      actionLabel: 'Annuler',
      action: () => closePack().catch(showRefusal),
    })
  }

  // The split button passes the unit's own product as parent, which puts a new unit below this
  // one. The pencil passes the unit's parent, because the price of a unit is judged against what
  // it comes out of.
  return (
    <div className="flex flex-wrap items-center gap-2 py-2.5">
      <div className="min-w-50 flex-1">
        <div className="font-semibold text-strong">
          {pack.label} · {formatUnitPrice(price)}
        </div>
        <div className="body-12.5 text-secondary">
          {pack.factor} par {isDirect ? 'conditionnement' : 'unité du dessus'} · {formatQuantity(sellable)} ouvert(s)
          {Number.isFinite(available) && `, ${formatQuantity(available)} vendables`}
        </div>
      </div>
      <OvButton
        label="Ouvrir"
        icon={PackageOpen}
        variant="secondary"
        size="small"
        action={() => openPackFromSection().catch(showRefusal)}
        data-testid={`open-pack-${pack.id}`}
      />
      <OvIconButton
        icon={Split}
        label={`Vendre aussi à l'unité : ${pack.label}`}
        action={() => openDialog(product.id)}
      />
      <OvIconButton icon={Pencil} label={`Modifier ${pack.label}`} action={() => openDialog(pack.parentId, unit)} />
      <OvIconButton
        icon={Trash2}
        label={`Retirer ${pack.label}`}
        color="var(--error-text)"
        action={() => host.packs.removeSaleUnit(pack.id).catch(showRefusal)}
      />
    </div>
  )
}

/**
 * Reads the saved price of type 1. A product that isn't found, or has no such price, counts as 0.
 */
async function savedPriceOf(productId: number): Promise<number> {
  const bundle = await host.catalogue.loadProductBundle(productId)
  return bundle?.prices.find(({ priceTypeId }) => priceTypeId === 1)?.price ?? 0
}
