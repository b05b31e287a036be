/*
 * Drafts a supplier order from the lines that useOrderLines holds, then creates it. The screen
 * keeps the supplier, the filter and the scanned article; the filter decides which lines are
 * shown, and OrderBar receives just these. The search adds articles to the same lines, and the
 * rows edit them through order.edit. What is entered goes to the draft, from which a later first
 * render takes its state again. A press on the bar's button is remembered until no more lines are
 * expected; create then sends the ticked ones and leads to the new order.
 */
import clsx from 'clsx'
import { type RefObject, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { type OpenDraft, useDraft, useDraftChanges } from '../../auth/page/useDraft'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure, showRefusal } from '../../link/page/showFailure'
import { isRefused } from '../../link/Refused'
import { fromHere, go, useIdParameter } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { namedOptions } from '../../ui/optionsOf'
import { showToast } from '../../ui/showToast'
import { showUnread } from '../../ui/showUnread'
import { useBarInset } from '../../ui/useBottomInset'
import { useKeysOnTop } from '../../ui/useKeysOnTop'
import { articleCount, orderTotal } from '../SupplierOrderWithItems'
import { OrderArticleSearch } from './OrderArticleSearch'
import { OrderLineRow } from './OrderLineRow'
import { SupplierField, useSuppliersToChoose } from './SupplierField'
import { type EnteredOrderLines, type OrderLineDraft, useOrderLines } from './useOrderLines'

type SuggestionFilter = 'all' | 'supplier' | 'missing'

const filters: { filter: SuggestionFilter; label: string }[] = [
  { filter: 'all', label: 'Tout' },
  { filter: 'supplier', label: 'Livrés par lui' },
  { filter: 'missing', label: 'Manquants' },
]

/**
 * Lines added by hand or marked isSought pass whatever the filter, so choosing one doesn't hide
 * them. Otherwise 'missing' goes by what customers requested: requested 2 stays, requested 0 goes.
 * With no supplier chosen, 'supplier' compares with null and keeps the lines whose lastSupplierId
 * is null.
 */
function isVisible(line: OrderLineDraft, filter: SuggestionFilter, supplierId: number | null): boolean {
  if (line.isAddedByHand || line.isSought || filter === 'all') return true
  return filter === 'missing' ? line.requested > 0 : line.lastSupplierId === supplierId
}

const days = [7, 15, 30].map(value => ({ value, label: `${value} jours` }))

/** What outlasts a reload. */
interface EnteredOrder extends EnteredOrderLines {
  /**
   * Null is an entry of its own, no supplier chosen, and is restored as such.
   */
  chosenSupplier: number | null
  filter: SuggestionFilter
}

const productOf = ({ productId }: OrderLineDraft) => productId

/** A draft of what the shop needs, to be sent to `?supplier=` or another one. */
export function NewSupplierOrderScreen() {
  const place = useRef<HTMLDivElement>(null)
  const { pathname, search } = useLocation()
  // The search part belongs to the key: `?supplier=3` and `?supplier=4` ask for two different
  // drafts.
  const draft = useDraft<EnteredOrder>(pathname + search)
  const proposedSupplier = useIdParameter('supplier') ?? null
  // A draft wins over the address even when its supplier is null; otherwise a reload would bring
  // back the proposed one.
  const [chosenSupplier, chooseSupplier] = useState(draft.entered ? draft.entered.chosenSupplier : proposedSupplier)
  const suppliers = useSuppliersToChoose(chosenSupplier)
  // An id that isn't among the suppliers on offer counts as null, and create then asks for a
  // supplier instead of sending it.
  const supplierId = suppliers.find(({ id }) => id === chosenSupplier)?.id ?? null
  const [filter, setFilter] = useState<SuggestionFilter>(draft.entered?.filter ?? 'all')
  const order = useOrderLines(draft.entered)
  // A new object for each article, so seeking the same id twice is still a change of state.
  const [sought, seek] = useState<{ key: number }>()
  /** Its line takes the cursor once it is drawn: the quantity that is typed next is meant for it. */
  const [scannedId, setScanned] = useState<number>()
  const cursorTaken = useCallback(() => setScanned(undefined), [])
  // This is also what can be ordered: a ticked line that the filter hides isn't sent.
  const shown = useMemo(
    () => order.lines.filter(line => isVisible(line, filter, supplierId)),
    [order.lines, filter, supplierId],
  )

  // The unit cost of an existing line is reused; without one, the host is asked for the last
  // price. The line is added before it is sought, so that there is a row to go to. If the price
  // can't be read, nothing is added; after a scan the failure is then shown and the cursor stays
  // where it is.
  async function addArticle(bundle: ProductBundle) {
    const { id } = bundle.product
    const proposed = order.lines.find(({ productId }) => productId === id)
    order.add(bundle, proposed?.unitCost ?? (await host.purchases.lastPrice(id)))
    seek({ key: id })
  }

  return (
    <OvPageScaffold title="Nouvelle commande" backRoute="/purchases?tab=orders">
      <div ref={place} className="flex h-full flex-col">
        <OvVirtualList
          rows={shown}
          keyOf={productOf}
          rowHeight={61}
          sought={sought}
          className="min-h-0 flex-1 px-3"
          head={
            <div className="flex flex-col gap-3 py-3">
              <OvSectionCard className="flex flex-col gap-4">
                <SupplierField
                  label="Fournisseur *"
                  value={supplierId}
                  options={namedOptions(suppliers)}
                  onChange={chooseSupplier}
                  data-testid="order-supplier"
                />
                <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
                  <span>Couvrir</span>
                  <OvSegmentedControl
                    label="Jours à couvrir"
                    segments={days}
                    selected={order.days}
                    onChange={order.coverDays}
                  />
                  {filters.map(({ filter: value, label }) => (
                    <OvFilterChip
                      key={value}
                      label={label}
                      selected={value === filter}
                      action={() => setFilter(value)}
                    />
                  ))}
                </div>
              </OvSectionCard>
              <OrderArticleSearch
                place={place}
                add={addArticle}
                addScanned={bundle => addArticle(bundle).then(() => setScanned(bundle.product.id), showFailure)}
              />
              {shown.length === 0 && (
                <OvLoaded query={order.suggestions} failure="Impossible de calculer les besoins">
                  {() => (
                    <OvEmptyState
                      pattern="corner"
                      title="Rien à proposer"
                      text="Le stock couvre les ventes. Ajoutez un article par la recherche."
                    />
                  )}
                </OvLoaded>
              )}
            </div>
          }
        >
          {line => (
            <div
              className={clsx(
                'border-x border-t border-card bg-surface',
                line === shown[0] && 'rounded-t-card',
                line === shown.at(-1) && 'mb-3 rounded-b-card border-b',
              )}
            >
              <OrderLineRow
                line={line}
                edit={order.edit}
                takesCursor={line.productId === scannedId}
                cursorTaken={cursorTaken}
              />
            </div>
          )}
        </OvVirtualList>
        <OrderBar
          {...order}
          place={place}
          lines={shown}
          supplierId={supplierId}
          draft={draft}
          entered={order.entered && { ...order.entered, chosenSupplier, filter }}
        />
      </div>
    </OvPageScaffold>
  )
}

interface OrderBarProps extends Pick<ReturnType<typeof useOrderLines>, 'expected' | 'setSent'> {
  place: RefObject<HTMLElement | null>
  /** Those that the page shows: of them, the ticked ones are ordered. */
  lines: OrderLineDraft[]
  supplierId: number | null
  draft: OpenDraft<EnteredOrder>
  entered: EnteredOrder | false
}

function OrderBar({ place, lines, expected, supplierId, draft, entered, setSent }: OrderBarProps) {
  const [busy, setBusy] = useState(false)
  useDraftChanges(draft, entered, busy)

  // An emptied quantity counts as 0 and leaves its line out. With quantities 3, 0 and 5, the last
  // one unticked, just the first is ordered.
  const ordered = useMemo(() => lines.filter(({ isLeftOut, quantity }) => !isLeftOut && quantity > 0), [lines])
  // As long as expected is set, its figures stand in for those of the lines, which aren't complete
  // yet.
  const { count, total } = expected ?? { count: ordered.length, total: orderTotal(ordered) }

  /** Pressed before the last lines are here, the button waits for them. */
  const [isPressed, setPressed] = useState(false)
  // When showUnread finds something, the press is dropped, not postponed: it has to be repeated
  // once the field is put right.
  const press = () => setPressed(!showUnread(place.current))
  // Tab leads there through thousands of lines.
  const bar = useRef<HTMLDivElement>(null)
  useKeysOnTop(bar, ({ key, ctrlKey }) => {
    const isMeant = key === 'Enter' && ctrlKey && count > 0 && !busy
    if (isMeant) press()
    return isMeant
  })
  useBarInset(bar)
  // Without a dependency list this runs after each render, so create sees the lines and the
  // supplier of the latest one. The press is taken back before create is called; otherwise the
  // next render could create a second order.
  useEffect(() => {
    if (!isPressed || expected) return
    setPressed(false)
    create()
  })

  async function create() {
    // Leaves before busy and sent are set, so a supplier can be chosen and the button pressed
    // again.
    if (supplierId === null) return showToast('Choisissez le fournisseur', { tone: 'warn' })
    setBusy(true)
    setSent(true)
    const leadOn = fromHere()
    try {
      const id = await draft.recording.supplierOrders.createOrder(supplierId, ordered)
      leadOn(() => go(`/purchases/orders/${id}`))
    } catch (error) {
      showRefusal(error)
      // A refusal clears the sent mark; after another error it stays, since that doesn't prove
      // that no order was created. Busy is released here alone: after a success the page is left.
      setSent(!isRefused(error))
      setBusy(false)
    }
  }

  return (
    <div
      ref={bar}
      className="mx-3 mb-3 flex items-center gap-3 rounded-card border border-card bg-surface px-4 py-2.5 shadow-raised"
    >
      <span className="flex-1 font-semibold text-strong">
        {articleCount(count)} · environ {formatMoney(total)}
      </span>
      <OvButton
        label="Créer la commande"
        busy={busy || isPressed}
        shortcut="Ctrl+Entrée"
        action={count > 0 ? press : undefined}
        data-testid="order-create"
      />
    </div>
  )
}
