/*
 * Lists the parts and work on a repair and, until it is finished, lets the user add or remove
 * lines. A product picked in the search field or scanned by hand goes through the same pick
 * function, which ends in RepairLineDialog; the labour button opens that dialog without a product.
 * The card keeps no copy of the lines: it draws whatever the job prop holds, while the dialog and
 * removeItem record changes through the host link.
 */
import { Package, Plus, Puzzle, Trash2, Wrench } from 'lucide-react'
import { useRef } from 'react'
import { lineSubtotal } from '../../cart/Cart'
import { counterPrice, type ProductBundle } from '../../catalog/ProductBundle'
import { ProductSuggestField, pickByCode } from '../../catalog/page/ProductSuggestField'
import { resolvePendingReviews } from '../../catalog/page/resolvePendingReviews'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { formatMoney, formatQuantity } from '../../common/format'
import { startRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import { useHandScanner } from '../../ui/useHandScanner'
import { type RepairJob, statusOf } from '../RepairJob'
import { isFinished } from '../RepairStatus'
import { RepairLineDialog } from './RepairLineDialog'

type Item = RepairJob['items'][number]

/** What the repair has taken: parts out of the stock, and work. */
export function RepairPartsCard({ job }: { job: RepairJob }) {
  // A finished repair is read-only here: the add bar is not drawn, the rows get no remove function
  // and so show no bin, and the empty text stops inviting additions.
  const isDone = isFinished(statusOf(job))
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading icon={Puzzle} hue="sky" title="Pièces et main-d'œuvre" />
      {!isDone && <AddBar repairId={job.repair.id} />}
      {job.items.length === 0 && (
        <p className="py-3 text-center text-muted">
          {isDone
            ? "Aucune pièce ni main-d'œuvre."
            : "Ajoutez les pièces utilisées (elles sortent du stock) et la main-d'œuvre."}
        </p>
      )}
      <div className="divide-y divide-card empty:hidden">
        {job.items.map(item => (
          <PartRow key={item.id} item={item} remove={isDone ? undefined : () => removeItem(item)} />
        ))}
      </div>
    </OvSectionCard>
  )
}

/**
 * Both ways of adding open the same dialog, and the product passed or left out is what tells a
 * catalogue line from a free one.
 */
function AddBar({ repairId }: { repairId: number }) {
  const place = useRef<HTMLDivElement>(null)
  const products = useCatalogue(({ byName }) => byName)
  const pick = async (bundle: ProductBundle) => {
    const { product, stockQuantity } = bundle
    // A false answer ends the pick quietly, before any dialog opens.
    if (!(await resolvePendingReviews([product.id]))) return
    // Undefined, not zero, marks a product whose stock isn't tracked. The dialog relies on this: a
    // tracked product with none left still shows its figure in the title and is announced as taken
    // out of stock, while an untracked one is just announced as added.
    const stock = product.trackStock ? formatQuantity(stockQuantity) : undefined
    // A repair adds no tax.
    const used = { id: product.id, name: product.name, price: counterPrice(bundle), stock }
    showDialog(close => <RepairLineDialog repairId={repairId} product={used} close={() => close()} />)
  }
  // Failures are caught here because neither the search field nor the scanner gets a promise that
  // it would have to handle.
  const add = (bundle: ProductBundle) => pick(bundle).catch(showFailure)
  // A scanned code is looked up in the same product list as the search field uses, and a match
  // takes the same path as a click.
  useHandScanner(place, code => pickByCode(products, code, add))
  return (
    <div ref={place} className="flex flex-wrap gap-3">
      <ProductSuggestField
        products={products}
        detailOf={suggestionDetail}
        hint="Ajouter une pièce du stock ou un service"
        onPick={add}
        className="min-w-[min(340px,100%)] flex-1"
        data-testid="repair-part-search"
      />
      <OvButton
        label="Main-d'œuvre / ligne libre"
        icon={Plus}
        variant="secondary"
        action={() => showDialog(close => <RepairLineDialog repairId={repairId} close={() => close()} />)}
        data-testid="repair-add-labor"
      />
    </div>
  )
}

/**
 * A tracked product shows its quantity, in the error colour at zero or below, so 3 looks normal
 * and 0 or -1 stands out. It can still be picked at that point, as the colour is the only
 * difference made here.
 */
const suggestionDetail = (bundle: ProductBundle) => (
  <>
    {bundle.product.trackStock ? (
      <span className={bundle.stockQuantity > 0 ? undefined : 'text-error-text'}>
        En stock : {formatQuantity(bundle.stockQuantity)}
      </span>
    ) : (
      'Service (sans stock)'
    )}
    {'  ·  '}
    {formatMoney(counterPrice(bundle))}
  </>
)

/**
 * The question tells the user what removal will do: a line taken from stock goes back there,
 * another simply leaves the repair. Nothing is sent unless the user confirms, and a failed removal
 * is shown.
 */
async function removeItem({ id, description, fromStock }: Item): Promise<void> {
  const isSure = await showConfirmDialog({
    title: 'Retirer cette ligne ?',
    message: description + (fromStock ? ' sera remis en stock.' : ' sera retiré de la réparation.'),
    confirm: 'Retirer',
    danger: true,
  })
  if (isSure) await startRecording().repairs.removeItem(id).catch(showFailure)
}

function PartRow({ item, remove }: { item: Item; remove?: () => void }) {
  const { productId, description, quantity, fromStock } = item
  // The order of the tests matters, since a service and a stock part both have a product.
  // fromStock is read first, then a null productId means a free line, and what remains is a
  // service: productId 7 with fromStock false gives "Service".
  const origin = fromStock ? 'Sortie du stock' : productId === null ? "Main-d'œuvre / ligne libre" : 'Service'
  return (
    <div data-row="" className="flex items-center gap-3 py-2.5">
      <OvIconBadge icon={fromStock ? Package : Wrench} hue={fromStock ? 'orange' : 'sky'} size={36} />
      <div className="min-w-0 flex-1">
        <div className="font-semibold text-strong wrap-anywhere">
          {formatQuantity(quantity)} × {description}
        </div>
        <div className="body-12.5 text-muted">{origin}</div>
      </div>
      <OvMoneyText amount={lineSubtotal(item)} size={15} />
      {remove && (
        <OvIconButton
          icon={Trash2}
          label={`Retirer ${description}`}
          compact
          color="var(--error-text)"
          action={remove}
        />
      )}
    </div>
  )
}
