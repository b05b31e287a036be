/*
 * Shows one reception: its head, the goods received, and the payments made on it. A single query
 * loads the details, and the cards derive what they show from them without loading more. A
 * cancelled purchase stays readable but loses the actions that would change it: correcting,
 * cancelling and paying. Those actions lead elsewhere, to the reception form, the cancelling
 * routine or the payment dialog.
 */
import { useQuery } from '@tanstack/react-query'
import {
  Banknote,
  CalendarClock,
  CircleX,
  FileText,
  PackageCheck,
  Pencil,
  ReceiptText,
  Store,
  Tag,
  Truck,
} from 'lucide-react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatDateTime, formatQuantity, formatUnitPrice } from '../../common/format'
import type { PurchaseItem } from '../../data/db/tables'
import { host, useRecording } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { AmountSummaryLine } from '../../ui/AmountSummaryLine'
import { GrowingList } from '../../ui/GrowingList'
import { openPage, useRouteId } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { toneColorPair } from '../../ui/tokens'
import type { PurchaseDetails } from '../host/PurchasingRepository'
import { cancelReception } from './cancelReception'
import { Fact } from './Fact'
import { PaymentStatusChip } from './PaymentStatusChip'
import { SupplierPaymentLine } from './SupplierPaymentLine'
import { showSupplierPaymentDialog } from './showSupplierPaymentDialog'

export function ReceptionDetailScreen() {
  // The cast takes for granted that the route carries an id; it checks nothing.
  const id = useRouteId() as number
  // The key names suppliers beside purchases, as the details also hold the supplier and the
  // payments. The id keeps each reception's result apart.
  const details = useQuery({
    queryKey: [['purchases', 'suppliers'], 'details', id],
    // An empty result isn't a failure: it is shown as "Réception introuvable", while a failed
    // query gets the message of OvLoaded.
    queryFn: () => host.purchases.loadPurchase(id),
  })
  return (
    <OvPageScaffold title="Réception" backRoute="/purchases">
      <OvLoaded query={details} failure="Impossible de charger la réception">
        {details =>
          details ? <ReceptionCards {...details} /> : <OvEmptyState pattern="centre" title="Réception introuvable" />
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * The payments card is left out when there are none, instead of showing an empty heading.
 */
const ReceptionCards = (details: PurchaseDetails) => (
  <div className="mx-auto flex max-w-225 flex-col gap-4 p-3 pb-6">
    <HeadCard {...details} />
    <LinesCard {...details} />
    {details.payments.length > 0 && (
      <OvSectionCard>
        <OvSectionHeading icon={Banknote} hue="sky" title="Paiements de cette réception" />
        {details.payments.map(payment => (
          <SupplierPaymentLine key={payment.id} payment={payment} supplier={details.supplier} />
        ))}
      </OvSectionCard>
    )}
  </div>
)

/**
 * A purchase without a supplier is presented as bought in cash, not as an error. Invoice number
 * and notes take no room when empty. Correcting opens the form for new receptions with this
 * purchase's id in `correct`.
 */
function HeadCard(details: PurchaseDetails) {
  const { purchase, supplier } = details
  const { reference, paymentStatus, createdAt, invoiceNumber, notes } = purchase
  return (
    <OvSectionCard className="flex flex-col gap-2">
      <div className="mb-1 flex items-center gap-3">
        <OvIconBadge icon={PackageCheck} hue="sky" size={44} />
        <h2 className="min-w-0 flex-1 display-20">{reference}</h2>
        <PaymentStatusChip status={paymentStatus} />
      </div>
      <Fact icon={CalendarClock}>{formatDateTime(createdAt)}</Fact>
      {supplier ? (
        <Fact icon={Truck}>
          <button
            type="button"
            className="rounded-sm text-left font-semibold text-brand-ink hover:underline touch:-my-2 touch:py-2"
            onClick={() => openPage(`/suppliers/${supplier.id}`)}
          >
            {supplier.name}
          </button>
        </Fact>
      ) : (
        <Fact icon={Store}>Achat comptant, sans fournisseur</Fact>
      )}
      {invoiceNumber && <Fact icon={ReceiptText}>Facture / BL {invoiceNumber}</Fact>}
      {notes && <Fact icon={FileText}>{notes}</Fact>}
      {paymentStatus !== 'cancelled' && (
        <div className="mt-1.5 flex flex-wrap gap-2">
          <OvButton
            label="Corriger"
            icon={Pencil}
            variant="secondary"
            action={() => openPage(`/purchases/new?correct=${purchase.id}`)}
            data-testid="purchase-correct"
          />
          <CancelButton {...details} />
        </div>
      )}
    </OvSectionCard>
  )
}

/**
 * A component of its own, so its hooks are used just where cancelling is possible: HeadCard
 * doesn't draw it for a cancelled purchase. The button shows as busy while useWork reports the
 * cancelling under way.
 */
function CancelButton(details: PurchaseDetails) {
  const recording = useRecording()
  const { busy, run } = useWork()
  return (
    <OvButton
      label="Annuler la réception"
      icon={CircleX}
      variant="dangerGhost"
      busy={busy}
      action={() => run(() => cancelReception(details, recording))}
      data-testid="purchase-cancel"
    />
  )
}

function LinesCard({ purchase, supplier, items }: PurchaseDetails) {
  const { id, total, amountPaid } = purchase
  const isCancelled = purchase.paymentStatus === 'cancelled'
  // With a total of 10000 and 4000 paid, 6000 is owed. A cancelled purchase owes 0 whatever was
  // paid, which hides both the remainder and the payment button. The button also needs a supplier,
  // since the dialog is opened for one; a cash purchase with a remainder shows the amount alone.
  const owed = isCancelled ? 0 : total - amountPaid
  return (
    <OvSectionCard>
      <OvSectionHeading
        icon={PackageCheck}
        hue="sky"
        title={`Articles reçus (${items.length})`}
        trailing={<LabelsButton items={items} />}
      />
      <div className="mt-2 divide-y divide-card">
        <GrowingList items={items}>{item => <ReceivedLine key={item.id} {...item} />}</GrowingList>
      </div>
      <div className="mt-1 border-t border-control pt-2">
        <AmountSummaryLine label="Total" amount={total} emphasised />
        {!isCancelled && <AmountSummaryLine label="Payé" amount={amountPaid} />}
        {owed > 0 && <AmountSummaryLine label="Reste à payer" amount={owed} color={toneColorPair('warn')} />}
      </div>
      {owed > 0 && supplier && (
        <div className="mt-3 flex justify-end">
          <OvButton
            label="Payer le fournisseur"
            icon={Banknote}
            action={() => showSupplierPaymentDialog(supplier, { purchaseId: id, amount: owed })}
          />
        </div>
      )}
    </OvSectionCard>
  )
}

/** One label for each piece; of what is measured, one. */
function LabelsButton({ items }: { items: PurchaseItem[] }) {
  // Whoever may not see the labels page doesn't get the button either.
  if (!isRouteVisible('/products/labels', usePermissionSet())) return null
  // Copies are added up by product, since an article can stand on several lines: 3 and 2 pieces
  // give 5 labels, while 2.5 counts as 1. A Map keeps the order of insertion, so `ids` and `qty`
  // in the address match position by position; building them from different sources would give
  // articles the wrong number of labels.
  const copies = new Map<number, number>()
  for (const { productId, quantity } of items)
    copies.set(productId, (copies.get(productId) ?? 0) + (Number.isInteger(quantity) ? quantity : 1))
  return (
    <OvButton
      label="Étiquettes"
      icon={Tag}
      variant="ghost"
      size="small"
      action={() => openPage(`/products/labels?ids=${[...copies.keys()]}&qty=${[...copies.values()]}`)}
    />
  )
}

/**
 * The amount is the stored total of the line, not quantity times cost worked out again.
 */
function ReceivedLine({ productName, quantity, unitCost, previousCost, total }: PurchaseItem) {
  // The former cost is mentioned if it is known and differs: 500 before and 550 now shows it,
  // while 0 or an equal cost shows nothing. Its leading spaces survive because the line is drawn
  // with whitespace-pre-wrap.
  const before = previousCost > 0 && previousCost !== unitCost ? `  (avant : ${formatUnitPrice(previousCost)})` : ''
  return (
    <div className="flex items-center gap-3 py-2.5">
      <div className="min-w-0 flex-1">
        <div className="font-semibold text-strong">{productName}</div>
        <div className="body-12.5 whitespace-pre-wrap text-muted tabular-nums">
          {formatQuantity(quantity)} × {formatUnitPrice(unitCost)}
          {before}
        </div>
      </div>
      <OvMoneyText amount={total} size={15} />
    </div>
  )
}
