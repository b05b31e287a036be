/*
 * Shows one supplier: who it is, how the account stands, what it has delivered and what it was
 * paid. The supplier named in the route is loaded first, and the cards for receptions and payments
 * run queries of their own once it has been found. The sign of the balance drives the account card
 * and the wording of the archive dialog: above zero is a debt, below zero a credit. Changes go
 * through dialogs or straight to the host.
 */
import { useQuery } from '@tanstack/react-query'
import {
  Archive,
  ArchiveRestore,
  Banknote,
  FileText,
  Mail,
  MapPin,
  PackageCheck,
  Pencil,
  Phone,
  Plus,
  Scale,
  UserRound,
} from 'lucide-react'
import { formatDateTime, formatMoney } from '../../common/format'
import type { Supplier } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { GrowingList } from '../../ui/GrowingList'
import { fromHere, go, openPage, useRouteId } from '../../ui/navigation'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { toneColorPair } from '../../ui/tokens'
import { groupPhoneDigits } from '../groupPhoneDigits'
import { Fact } from './Fact'
import { PurchaseTotal } from './PurchaseTotal'
import { SupplierPaymentLine } from './SupplierPaymentLine'
import { showSupplierFormDialog } from './showSupplierFormDialog'
import { showSupplierPaymentDialog } from './showSupplierPaymentDialog'

/**
 * Shared by the page's back button and the step that follows archiving, so both end on the
 * suppliers' tab.
 */
const backRoute = '/purchases?tab=suppliers'

export function SupplierDetailScreen() {
  // The cast takes it for granted that this screen is opened on a route with an id.
  const id = useRouteId() as number
  // The id is part of the key, so each supplier has its own cached result. An empty answer shows
  // the "introuvable" page rather than a failure.
  const supplier = useQuery({ queryKey: [['suppliers'], id], queryFn: () => host.suppliers.findSupplier(id) })
  return (
    <OvPageScaffold title="Fournisseur" backRoute={backRoute}>
      <OvLoaded query={supplier} failure="Impossible de charger le fournisseur">
        {supplier =>
          supplier ? (
            <div className="mx-auto flex max-w-225 flex-col gap-4 p-3 pb-6">
              <IdentityCard supplier={supplier} />
              <DebtCard supplier={supplier} />
              <ReceptionsCard supplierId={id} />
              <PaymentsCard supplier={supplier} />
            </div>
          ) : (
            <OvEmptyState pattern="centre" title="Fournisseur introuvable" />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

function IdentityCard({ supplier }: { supplier: Supplier }) {
  const { name, isActive, contactName, phone, email, address, notes } = supplier
  // Details that are null or empty are filtered out, so no icon stands without text. The test on
  // `phone` keeps a missing number away from `groupPhoneDigits`.
  const facts = [
    { icon: UserRound, text: contactName },
    { icon: Phone, text: phone && groupPhoneDigits(phone) },
    { icon: Mail, text: email },
    { icon: MapPin, text: address },
    { icon: FileText, text: notes },
  ].filter(({ text }) => text)
  // The state decides which of two buttons is offered. Archiving asks for confirmation first,
  // while reactivating acts at once and reports a failure.
  return (
    <OvSectionCard className="flex flex-col gap-2">
      <div className="flex items-center gap-3.5">
        <OvAvatar name={name} hue="sky" size={56} />
        <div className="min-w-0 flex-1">
          <h2 className="display-20 wrap-anywhere">{name}</h2>
          {!isActive && <OvChip label="Archivé" tone="warn" />}
        </div>
        <OvIconButton icon={Pencil} label="Modifier" action={() => showSupplierFormDialog(supplier)} />
        {isActive ? (
          <OvIconButton icon={Archive} label="Archiver" action={() => archive(supplier)} />
        ) : (
          <OvIconButton
            icon={ArchiveRestore}
            label="Réactiver"
            action={() => host.suppliers.reactivateSupplier(supplier.id).catch(showFailure)}
          />
        )}
      </div>
      {facts.map(({ icon, text }, index) => (
        <Fact key={index} icon={icon}>
          {text}
        </Fact>
      ))}
    </OvSectionCard>
  )
}

/**
 * A debt doesn't prevent archiving; the dialog just announces it.
 */
async function archive({ id, balance }: Supplier): Promise<void> {
  const isOwed = balance > 0
  const debt = isOwed ? `Vous lui devez encore ${formatMoney(balance)}. ` : ''
  // With 1200 owed, the message opens with that debt and says that the supplier leaves the lists
  // once paid. With a balance of 0 or a credit, both additions are empty strings and the sentence
  // still reads whole.
  const isSure = await showConfirmDialog({
    title: 'Archiver ce fournisseur ?',
    message: `${debt}Il n'apparaîtra plus dans les listes${isOwed ? ' une fois payé' : ''}, mais son historique est conservé.`,
    confirm: 'Archiver',
  })
  if (!isSure) return
  // Taken before the request goes out, then given the move to the list once archiving has
  // succeeded.
  const leadOn = fromHere()
  // The failure handler is the second argument of `then`, so it answers for the archiving request
  // and not for errors in the navigation. After a failure the user stays on this page.
  await host.suppliers.archiveSupplier(id).then(() => leadOn(() => go(backRoute)), showFailure)
}

function DebtCard({ supplier }: { supplier: Supplier }) {
  const { id, balance } = supplier
  // Three cases share two tones: 1200 is a debt and warns, while -300 is a credit and 0 is
  // settled, both in the "ok" tone.
  const isOwed = balance > 0
  const hasCredit = balance < 0
  const tone = isOwed ? 'warn' : 'ok'
  // The amount is drawn without its sign, because the words beside it already tell the direction:
  // -300 appears as 300 under "Avoir". Paying is offered just for a debt.
  return (
    <OvSectionCard className="flex flex-col gap-3">
      <div className="flex items-center gap-3">
        <OvIconBadge icon={Scale} hue="officine" tone={tone} size={40} />
        <span className="min-w-0 flex-1 body-15 font-semibold text-strong">
          {isOwed ? 'Vous lui devez' : hasCredit ? 'Payé en trop : déduit de sa prochaine livraison' : 'Rien à payer'}
        </span>
        <OvChip label={isOwed ? 'Dette en cours' : hasCredit ? 'Avoir' : 'À jour'} tone={tone} />
      </div>
      <OvMoneyText amount={Math.abs(balance)} size={30} color={toneColorPair(tone)} />
      <div className="flex flex-wrap gap-2">
        <OvButton label="Nouvelle réception" icon={Plus} action={() => openPage(`/purchases/new?supplier=${id}`)} />
        {isOwed && (
          <OvButton
            label="Payer"
            icon={Banknote}
            variant="secondary"
            action={() => showSupplierPaymentDialog(supplier)}
            data-testid="supplier-pay"
          />
        )}
      </div>
    </OvSectionCard>
  )
}

function ReceptionsCard({ supplierId }: { supplierId: number }) {
  // Until the answer has come, or if it fails, the list is empty, so the card shows a count of 0
  // and the empty text.
  const { data: receptions = [] } = useQuery({
    queryKey: [['purchases'], 'of', supplierId],
    queryFn: () => host.purchases.listPurchases(supplierId),
  })
  // Cancelled receptions stay in the list but not in the heading's count: five rows with one
  // cancelled give "Réceptions (4)". The empty text goes by the full list, so it doesn't appear
  // above cancelled rows.
  const counted = receptions.filter(({ purchase }) => purchase.paymentStatus !== 'cancelled')
  return (
    <OvSectionCard spacing={0} className="overflow-hidden">
      <div className="px-4 pt-5 pb-3">
        <OvSectionHeading icon={PackageCheck} hue="sky" title={`Réceptions (${counted.length})`} />
      </div>
      {receptions.length === 0 && <p className="px-4 pb-5 text-muted">Aucune réception pour ce fournisseur.</p>}
      <GrowingList items={receptions}>
        {({ purchase }) => (
          <OvListRow
            key={purchase.id}
            title={purchase.reference}
            detail={formatDateTime(purchase.createdAt)}
            trailing={<PurchaseTotal purchase={purchase} size={15} />}
            action={() => openPage(`/purchases/${purchase.id}`)}
          />
        )}
      </GrowingList>
    </OvSectionCard>
  )
}

function PaymentsCard({ supplier }: { supplier: Supplier }) {
  // Starts as an empty list in the same way. Here the heading counts each payment that was
  // returned, with no status left out.
  const { data: payments = [] } = useQuery({
    queryKey: [['suppliers', 'purchases'], 'payments', supplier.id],
    queryFn: () => host.purchases.supplierPayments(supplier.id),
  })
  return (
    <OvSectionCard>
      <OvSectionHeading icon={Banknote} hue="sky" title={`Paiements (${payments.length})`} />
      {payments.length === 0 && <p className="mt-3.5 text-muted">Aucun paiement enregistré.</p>}
      <div className="divide-y divide-card">
        <GrowingList items={payments}>
          {payment => <SupplierPaymentLine key={payment.id} payment={payment} supplier={supplier} withBalance />}
        </GrowingList>
      </div>
    </OvSectionCard>
  )
}
