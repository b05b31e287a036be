/*
 * Shows one supplier order and takes it through its life: editing a draft, sending, sharing,
 * receiving, then settling or cancelling. A single cached query feeds the page; line edits write
 * to that cache at once and sharing reads from it, so both see the same quantities. The screen
 * holds a ref to the drawn lines and passes it to the parts that let the order leave, which
 * consult showUnread before they act. Which buttons appear depends on the order's status and on
 * what has already come.
 */
import { useQuery } from '@tanstack/react-query'
import { CircleCheckBig, CircleX, Copy, MessageCircle, PackageCheck, Printer, Send, X } from 'lucide-react'
import { type RefObject, useRef, useState } from 'react'
import { formatDate, formatDateTime, formatQuantity, formatUnitPrice } from '../../common/format'
import type { SupplierOrder, SupplierOrderItem } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { queries, readAgain } from '../../link/page/queries'
import { showRefusal } from '../../link/page/showFailure'
import { useWork } from '../../link/page/useWork'
import { GrowingList } from '../../ui/GrowingList'
import { openPage, useRouteId } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showDialog } from '../../ui/showDialog'
import { showUnread } from '../../ui/showUnread'
import { toneColorPair } from '../../ui/tokens'
import {
  articleCount,
  isAwaited,
  isOverdue,
  isUntouched,
  type OrderMessageFacts,
  OrderStatus,
  orderStatusOf,
  orderTotal,
  remainingOf,
  type SupplierOrderWithItems,
} from '../SupplierOrderWithItems'
import { MarkOrderSentDialog } from './MarkOrderSentDialog'
import { OrderItemRow } from './OrderItemRow'
import { copyOrderText, printPurchaseOrder, sendOrderByWhatsApp } from './shareOrder'

const backRoute = '/purchases?tab=orders'

/**
 * The screen's query, the early write in LinesCard and the read in shownOrder all go through this
 * key. If one of them used another, an edit would miss the page or the shared text.
 */
const orderKey = (id: number) => [['supplierOrders', 'suppliers', 'purchases'], id] as const

export function SupplierOrderDetailScreen() {
  const id = useRouteId() as number
  const found = useQuery({
    queryKey: orderKey(id),
    queryFn: () => host.supplierOrders.loadOrder(id),
  })
  // Undefined while loading, which leaves the general title and no step in the header. A query
  // that succeeds without an order leads to the "introuvable" state, not to the failure message.
  const details = found.data
  // Held by the screen because the lines are drawn in one card while the buttons that check them
  // sit in the page header and in the head card.
  const lines = useRef<HTMLDivElement>(null)
  return (
    <OvPageScaffold
      title={details ? `Commande ${details.order.reference}` : 'Commande'}
      backRoute={backRoute}
      actions={details && <OrderStep order={details.order} lines={lines} />}
    >
      <OvLoaded query={found} failure="Impossible de charger la commande">
        {details =>
          details ? (
            <div className="mx-auto flex max-w-225 flex-col gap-4 p-3 pb-6">
              <HeadCard details={details} lines={lines} />
              <div ref={lines}>
                <LinesCard details={details} />
              </div>
              {details.receptions.length > 0 && <ReceptionsCard receptions={details.receptions} />}
            </div>
          ) : (
            <OvEmptyState pattern="centre" title="Commande introuvable" />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/** One step at a time; why it was refused is said at the foot of the page. */
function useOrderAction() {
  const [busy, setBusy] = useState(false)
  // The catch comes before the reset of busy: a refused action still reaches the last line, and
  // the button can be used again. Callers therefore need no catch of their own.
  async function runOrderAction(action: () => Promise<void>) {
    setBusy(true)
    await action().catch(showRefusal)
    setBusy(false)
  }
  return { busy, runOrderAction }
}

/** An order leaves the shop as its lines show it: none may hold what can't be read. */
interface LeavingProps {
  lines: RefObject<HTMLElement | null>
}

async function markSent(orderId: number): Promise<void> {
  // The date is wrapped in an object so that two answers stay apart: an object whose expectedAt is
  // null sends the order without a date, while no object at all means the dialog was left and
  // nothing is sent.
  const sent = await showDialog<{ expectedAt: Date | null }>(close => <MarkOrderSentDialog close={close} />)
  if (sent) await host.supplierOrders.sendOrder(orderId, sent.expectedAt)
}

/** What comes next for the order. */
function OrderStep({ order, lines }: LeavingProps & { order: SupplierOrder }) {
  const { busy, runOrderAction } = useOrderAction()

  // The ref is read on the click, not during render, when it may still be null. A truthy result
  // from showUnread ends the chain there, so neither the dialog nor the request follows.
  const send = () => showUnread(lines.current) || runOrderAction(() => markSent(order.id))

  if (order.status === 'draft') {
    return <OvButton label="Envoyer" icon={Send} busy={busy} action={send} data-testid="order-send" />
  }
  // Past the draft stage, only an awaited order has a next step; for the others the header stays
  // empty.
  if (!isAwaited(order)) return null
  return (
    <OvButton
      label="Réceptionner"
      icon={PackageCheck}
      action={() => openPage(`/purchases/new?order=${order.id}`)}
      data-testid="order-receive"
    />
  )
}

function HeadCard({ details, lines }: LeavingProps & { details: SupplierOrderWithItems }) {
  const { order, supplier } = details
  const { createdAt, sentAt, expectedAt } = order
  // sentAt and expectedAt may be null; those entries are filtered out before joining, so an order
  // with neither shows its creation date alone, without a stray separator.
  const dates = [
    `Créée le ${formatDateTime(createdAt)}`,
    sentAt && `envoyée le ${formatDateTime(sentAt)}`,
    expectedAt && `attendue le ${formatDate(expectedAt)}`,
  ]
  return (
    <OvSectionCard className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
        <h2 className="display-18 font-bold wrap-anywhere">{supplier?.name ?? 'Fournisseur'}</h2>
        <OvChip {...OrderStatus[orderStatusOf(order.status)]} />
        {isOverdue(details) && <OvChip label="En retard" tone="err" />}
      </div>
      <p className="body-13 text-muted">{dates.filter(Boolean).join(' · ')}</p>
      <div className="mt-1.5 flex flex-wrap gap-2">
        <SharingButtons orderId={order.id} lines={lines} />
        <EndingButton details={details} />
      </div>
    </OvSectionCard>
  )
}

/** A quantity that is still on its way to the host is shared as the page shows it. */
const shownOrder = (id: number) => queries.getQueryData<SupplierOrderWithItems>(orderKey(id)) as SupplierOrderWithItems

/**
 * The facts for the message are fetched when the buttons appear, not on the click, so WhatsApp and
 * copying can start without waiting for the host. The buttons are rendered only once the order has
 * loaded, which is what the cast in shownOrder relies on.
 */
function SharingButtons({ orderId, lines }: LeavingProps & { orderId: number }) {
  const { data: facts } = useQuery({
    queryKey: [['supplierOrders', 'catalogue', 'settings'], 'message', orderId],
    queryFn: () => host.supplierOrders.messageFacts(orderId),
  })
  // Only printing goes through run and shows as busy. It is given just the id, so it does not
  // depend on the facts having arrived.
  const { busy, run } = useWork()
  // Until the facts are there this gives undefined instead of a handler, and both buttons are
  // without an action. Afterwards the handler takes the order from the cache at the moment of the
  // click, so it includes a quantity edited just before.
  const share = (by: (order: SupplierOrderWithItems, facts: OrderMessageFacts) => void) =>
    facts && (() => showUnread(lines.current) || by(shownOrder(orderId), facts))
  /** An order that was left a draft is never overdue. */
  function sendByWhatsApp(details: SupplierOrderWithItems, facts: OrderMessageFacts) {
    sendOrderByWhatsApp(details, facts)
    // Called outside useOrderAction, so it has to catch its own refusal. The question comes after
    // the message has been handed over; leaving it unanswered keeps the order a draft. An order
    // past that stage can be shared again without being asked about.
    if (details.order.status === 'draft') markSent(orderId).catch(showRefusal)
  }

  return (
    <>
      <OvButton
        label="Bon de commande"
        icon={Printer}
        variant="secondary"
        busy={busy}
        action={() => showUnread(lines.current) || run(() => printPurchaseOrder(orderId))}
      />
      <OvButton label="WhatsApp" icon={MessageCircle} variant="secondary" action={share(sendByWhatsApp)} />
      <OvButton label="Copier" icon={Copy} variant="secondary" action={share(copyOrderText)} data-testid="order-copy" />
    </>
  )
}

/** An order of which something has come is settled; of which nothing has, cancelled. */
function EndingButton({ details }: { details: SupplierOrderWithItems }) {
  const { order } = details
  const { busy, runOrderAction } = useOrderAction()

  // Only the confirming button carries an answer, so going back runs nothing. Busy begins after
  // the question has been answered, not while the dialog is open.
  async function confirmOrderAction(title: string, message: string, confirm: string, action: () => Promise<void>) {
    const isSure = await showChoiceDialog(
      title,
      [
        { label: 'Retour', variant: 'ghost' },
        { label: confirm, variant: 'danger', answer: true, 'data-testid': 'order-confirm' },
      ],
      message,
    )
    if (isSure) await runOrderAction(action)
  }
  const settle = () =>
    confirmOrderAction(
      'Solder cette commande ?',
      "Ce qui n'est pas livré ne sera plus attendu et pourra être proposé à nouveau.",
      'Solder',
      () => host.supplierOrders.closeOrder(order.id),
    )
  const cancel = () =>
    confirmOrderAction(
      'Annuler cette commande ?',
      'Prévenez le fournisseur si elle est déjà partie. Les manquants seront de nouveau à commander.',
      'Annuler la commande',
      () => host.supplierOrders.cancelOrder(order.id),
    )

  // Has to come before the isAwaited test: an order can be awaited with nothing delivered yet, and
  // in the other order it would be offered settling instead of cancelling.
  if (isUntouched(details)) {
    return (
      <OvButton
        label="Annuler la commande"
        icon={CircleX}
        variant="dangerGhost"
        busy={busy}
        action={cancel}
        data-testid="order-cancel"
      />
    )
  }
  if (!isAwaited(order)) return null
  return (
    <OvButton
      label="Solder"
      icon={CircleCheckBig}
      variant="ghost"
      busy={busy}
      action={settle}
      data-testid="order-settle"
    />
  )
}

/**
 * Lines can be changed only in a draft; in any other status each one shows what has come against
 * what was ordered. The article count and the total are computed from the cached lines, so they
 * follow an edit before the host has answered. A unit cost of 0 is not shown as a last purchase
 * price.
 */
function LinesCard({ details: { order, items } }: { details: SupplierOrderWithItems }) {
  /** Shown at once, and as the host has it again when it was refused. */
  async function edit({ id }: SupplierOrderItem, quantity: number) {
    // Written before the request goes out, so the page does not wait for it. If nothing is cached
    // under the key, the updater returns undefined and the cache is left alone.
    queries.setQueryData<SupplierOrderWithItems>(
      orderKey(order.id),
      shown => shown && withQuantity(shown, id, quantity),
    )
    // No earlier value is kept for going back to; after a refusal the host's state replaces the
    // early write. The error ends here, so callers get a promise that resolves in both cases.
    await host.supplierOrders.editLine(id, quantity).catch(error => {
      showRefusal(error)
      readAgain('supplierOrders')
    })
  }
  return (
    <OvSectionCard>
      {items.length > 0 && (
        <div className="divide-y divide-card">
          <GrowingList items={items}>
            {item => (
              <div key={item.id} data-row="" className="flex items-center gap-3 py-2.5">
                <div className="min-w-0 flex-1">
                  <div className="font-semibold text-strong wrap-anywhere">{item.productName}</div>
                  {item.unitCost > 0 && (
                    <div className="body-12.5 text-muted">dernier achat {formatUnitPrice(item.unitCost)}</div>
                  )}
                </div>
                {order.status === 'draft' ? (
                  <>
                    <OrderItemRow item={item} onChange={quantity => edit(item, quantity)} />
                    <OvIconButton
                      icon={X}
                      label={`Retirer ${item.productName}`}
                      color="var(--error-text)"
                      action={() => edit(item, 0)}
                      data-testid={`order-remove-${item.id}`}
                    />
                  </>
                ) : (
                  <Received item={item} />
                )}
              </div>
            )}
          </GrowingList>
        </div>
      )}
      <div className="flex items-baseline gap-2 border-t border-control pt-3 first:border-t-0 first:pt-0">
        <span className="flex-1 body-13">{articleCount(items.length)}</span>
        <span className="body-13 text-muted">Environ</span>
        <OvMoneyText amount={orderTotal(items)} size={16} />
      </div>
    </OvSectionCard>
  )
}

function withQuantity(shown: SupplierOrderWithItems, itemId: number, quantity: number): SupplierOrderWithItems {
  const items = shown.items.map(item => (item.id === itemId ? { ...item, quantity } : item))
  return { ...shown, items: items.filter(({ quantity }) => quantity > 0) }
}

function Received({ item }: { item: SupplierOrderItem }) {
  // Zero or less counts as fully received, so a delivery larger than the order also gets the "ok"
  // colour and "reçu", never a negative rest.
  const remaining = remainingOf(item)
  return (
    <div className="text-right">
      <div
        className="body-14.5 font-bold text-strong tabular-nums"
        style={{ color: remaining > 0 ? undefined : toneColorPair('ok') }}
      >
        {formatQuantity(item.receivedQuantity)} / {formatQuantity(item.quantity)}
      </div>
      <div className="body-12 text-muted">{remaining > 0 ? `reste ${formatQuantity(remaining)}` : 'reçu'}</div>
    </div>
  )
}

/**
 * Rendered only when there is at least one reception, hence no empty state. A reception's id is
 * also the id in the purchase route, so each row opens the matching purchase page.
 */
function ReceptionsCard({ receptions }: Pick<SupplierOrderWithItems, 'receptions'>) {
  return (
    <OvSectionCard spacing={0} className="overflow-hidden">
      <div className="px-4 pt-5 pb-3">
        <OvSectionHeading icon={PackageCheck} hue="sky" title="Réceptions" />
      </div>
      {receptions.map(({ id, reference, createdAt, total }) => (
        <OvListRow
          key={id}
          title={reference}
          detail={formatDateTime(createdAt)}
          trailing={<OvMoneyText amount={total} size={14} />}
          action={() => openPage(`/purchases/${id}`)}
        />
      ))}
    </OvSectionCard>
  )
}
