/*
 * Shows one insurer's bill with its totals, payments and lines, and offers what its state allows.
 * A draft can be sent or lose lines; once sent, it takes payments and refusals until it is
 * settled. Changes that need a warning ask first and then call the host, and the figures on screen
 * come from the bill query alone. Most of these calls pass through one helper that turns a failure
 * into a toast.
 */
import { useQuery } from '@tanstack/react-query'
import { Banknote, ExternalLink, Pencil, Printer, Receipt, Send, ShieldX, Undo2, X } from 'lucide-react'
import { amountTolerance } from '../../common/amounts'
import { formatCount, formatDate, formatMoney, formatQuantity, plural } from '../../common/format'
import type { Insurer, InsurerPayment } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { printDrawing } from '../../link/page/printPdfA4'
import { isRefused } from '../../link/Refused'
import { GrowingList } from '../../ui/GrowingList'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { fromHere, goBack, openPage, useRouteId } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import { showToast } from '../../ui/showToast'
import { toneColorPair } from '../../ui/tokens'
import {
  billedFor,
  billState,
  type CoverageRow,
  coverageTitle,
  type InsurerBillDetails,
  isSettled,
  netCovered,
  otherDebtor,
  outstanding,
} from '../InsurerBill'
import { insurerDisplayName } from '../insurers'
import { BillPaymentDialog } from './BillPaymentDialog'
import { BillRefusalDialog } from './BillRefusalDialog'
import { showCoverageNumbersDialog } from './CoverageNumbersDialog'
import { insuranceTopics } from './insuranceTopics'
import { insurerIcon } from './insurerIcon'

/** One bill: sent, paid, and refused line by line. */
export function InsurerBillScreen() {
  const id = useRouteId()!
  // The id is part of the key, so each bill has its own entry, and the key names returns beside
  // the insurance topics.
  const bill = useQuery({
    queryKey: [['returns', ...insuranceTopics], 'bill', id],
    queryFn: () => host.insurerBills.bill(id),
  })
  // A refusal by the host is taken to mean that the bill does not exist, while other failures go
  // to the general loading error. The flag is tested beside the data because a query keeps its
  // last data when a later read fails: without it, the title and actions of a bill that is now
  // refused would stay on screen.
  const isMissing = isRefused(bill.error)
  return (
    <OvPageScaffold
      title={bill.data && !isMissing ? `Bordereau ${bill.data.bill.number}` : 'Bordereau'}
      backRoute="/insurance"
      actions={bill.data && !isMissing && <BillActions details={bill.data} />}
    >
      {isMissing ? (
        <OvEmptyState pattern="centre" title="Bordereau introuvable" />
      ) : (
        <OvLoaded query={bill} failure="Lecture impossible">
          {details => <BillCards details={details} />}
        </OvLoaded>
      )}
    </OvPageScaffold>
  )
}

/**
 * Printing is offered in every state. The main button depends on the status first: a draft can
 * only be sent, any other bill takes a payment, and a settled one has no main button.
 */
function BillActions({ details }: { details: InsurerBillDetails }) {
  const { id, status } = details.bill
  const print = () => printDrawing(host.insurerBills.drawBill(id))
  return (
    <>
      <HeaderActionButton icon={Printer} label="Imprimer" action={print} />
      {status === 'draft' ? (
        <HeaderActionButton
          icon={Send}
          label="Marquer comme envoyé"
          primary
          action={() => confirmSent(details)}
          data-testid="bill-send"
        />
      ) : (
        !isSettled(details) && (
          <HeaderActionButton
            icon={Banknote}
            label="Enregistrer un règlement"
            primary
            action={() => showDialog(close => <BillPaymentDialog summary={details} close={close} />)}
            data-testid="bill-pay"
          />
        )
      )}
    </>
  )
}

/** A press meant for "Imprimer" would keep the patients from cancelling and bringing back. */
async function confirmSent(details: InsurerBillDetails): Promise<void> {
  // The message and the call to the host use the same count and amount, taken once from the bill
  // as it stood when the button was pressed.
  const { bill, insurer, billedAmount, count } = details
  const isConfirmed = await showConfirmDialog({
    title: 'Bordereau envoyé ?',
    message: `${insurerDisplayName(insurer)} · ${formatCount(count)} vente${plural(count)} · ${formatMoney(billedAmount)}\nSes ventes ne pourront plus être annulées, ni leurs articles pris en charge retournés.`,
    confirm: 'Marquer comme envoyé',
    'data-testid': 'bill-sent',
  })
  // The confirmed figures travel with the id, so the host is told what the user agreed to and not
  // just which bill. Declining sends nothing.
  if (isConfirmed) await carryOut(host.insurerBills.markSent(bill.id, { count, billedAmount }))
}

/** True when it was done. */
const carryOut = (work: Promise<void>): Promise<boolean> =>
  work.then(
    () => true,
    error => {
      // The failure ends here, so callers need no catch of their own but must look at the result
      // if their next step depends on success. Work that asks the user first also counts as done
      // when the user declines, since its promise is fulfilled all the same.
      showToast('Impossible', { detail: error.message, tone: 'err' })
      return false
    },
  )

/**
 * The summary and payments come first in the document, so a narrow container shows them above the
 * lines; from 860 pixels of container width they move to the right-hand column.
 */
function BillCards({ details }: { details: InsurerBillDetails }) {
  return (
    <div className="@container px-3 py-3">
      <div className="mx-auto grid max-w-280 gap-3 @min-[860px]:grid-cols-[1fr_320px] @min-[860px]:items-start">
        <div className="flex flex-col gap-3 @min-[860px]:order-last">
          <BillSummaryCard details={details} />
          {details.payments.length > 0 && <BillPaymentsCard details={details} />}
        </div>
        <BillLinesCard details={details} />
      </div>
    </div>
  )
}

/**
 * Reads as a subtraction: 10,000 billed, 2,000 refused and 5,000 received appear as 10,000, -2,000
 * and -5,000. Refusals and receipts of 0 are left out, and a negative remainder is shown as 0.
 */
function BillSummaryCard({ details }: { details: InsurerBillDetails }) {
  const { bill, insurer, billedAmount, rejectedAmount, paidAmount } = details
  return (
    <OvSectionCard className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center gap-3 pb-1">
        <OvIconBadge icon={insurerIcon(insurer)} hue="teal" size={36} />
        <span className="min-w-0 flex-1 font-bold wrap-anywhere text-strong">{insurerDisplayName(insurer)}</span>
        <OvChip {...billState(details)} large />
      </div>
      <AmountLine label="Facturé" amount={billedAmount} />
      {rejectedAmount > 0 && <AmountLine label="Refusé" amount={-rejectedAmount} color={toneColorPair('err')} />}
      {paidAmount > 0 && <AmountLine label="Reçu" amount={-paidAmount} color={toneColorPair('ok')} />}
      <div className="border-t border-card pt-2 font-bold text-strong">
        <AmountLine label="Reste attendu" amount={Math.max(0, outstanding(details))} />
      </div>
      <div className="pt-1 body-13 text-muted tabular-nums">
        <div>
          Ventes du {formatDate(bill.periodFrom)} au {formatDate(bill.periodTo)}
        </div>
        {bill.sentAt && <div>Envoyé le {formatDate(bill.sentAt)}</div>}
        {bill.dueDate && <div>Échéance le {formatDate(bill.dueDate)}</div>}
      </div>
    </OvSectionCard>
  )
}

/**
 * Without a colour the amount keeps that of the surrounding text.
 */
const AmountLine = ({ label, amount, color }: { label: string; amount: number; color?: string }) => (
  <div className="flex justify-between gap-3 tabular-nums">
    <span className="min-w-0 wrap-anywhere">{label}</span>
    <span className="shrink-0 font-semibold" style={{ color }}>
      {formatMoney(amount)}
    </span>
  </div>
)

/**
 * Only payments above 0 can be revoked; an entry of 0 or less is listed without the button.
 */
function BillPaymentsCard({ details: { payments, insurer } }: { details: InsurerBillDetails }) {
  return (
    <OvSectionCard className="flex flex-col gap-2">
      <OvSectionHeading icon={Banknote} hue="teal" title="Règlements reçus" />
      {payments.map(payment => (
        <div key={payment.id} data-row="" className="flex min-h-10 items-center gap-2">
          <div className="min-w-0 flex-1">
            <AmountLine label={paymentTitle(payment)} amount={payment.amount} />
          </div>
          {payment.amount > 0 && (
            <OvIconButton
              icon={Undo2}
              label="Annuler ce règlement"
              action={() => carryOut(revokePayment(payment, insurer))}
              data-testid={`revoke-${payment.id}`}
            />
          )}
        </div>
      ))}
    </OvSectionCard>
  )
}

/**
 * Names a payment in the list and again in the dialog that revokes it, so the user can match the
 * two. A missing method or reference leaves no empty separator.
 */
const paymentTitle = ({ paidOn, method, reference }: InsurerPayment) =>
  [formatDate(paidOn), method, reference].filter(Boolean).join(' · ')

/**
 * Rejects when the host does, and relies on its caller to show the failure.
 */
async function revokePayment(payment: InsurerPayment, insurer: Insurer): Promise<void> {
  const { id, billId, amount, method } = payment
  // The reminder about the till depends on the exact text "Espèces", so it would vanish silently
  // if that payment method were spelled differently. For other methods the message has two lines.
  const lines = [
    paymentTitle(payment),
    `${insurerDisplayName(insurer)} devra de nouveau ${formatMoney(amount)}.`,
    method === 'Espèces' && "Si l'argent a été ajouté dans Caisse, ajoutez-y aussi une sortie.",
  ]
  const isConfirmed = await showConfirmDialog({
    title: 'Annuler ce règlement ?',
    message: lines.filter(Boolean).join('\n'),
    confirm: 'Annuler le règlement',
    danger: true,
    'data-testid': 'revoke',
  })
  if (isConfirmed) await host.insurerBills.revokeBillPayment(billId, id)
}

/**
 * The heading uses the bill's own count instead of the number of rows drawn, so it does not depend
 * on how much of the list is showing.
 */
function BillLinesCard({ details }: { details: InsurerBillDetails }) {
  const { coverages, count } = details
  return (
    <OvSectionCard>
      <OvSectionHeading icon={Receipt} hue="teal" title={`${formatCount(count)} vente${plural(count)}`} />
      <div className="mt-2 divide-y divide-card">
        <GrowingList items={coverages}>
          {row => <BillLine key={row.coverage.id} row={row} details={details} />}
        </GrowingList>
      </div>
    </OvSectionCard>
  )
}

function BillLine({ row, details }: { row: CoverageRow; details: InsurerBillDetails }) {
  const { coverage, sale } = row
  const isDraft = details.bill.status === 'draft'
  // A line can be refused only while the bill awaits money and more than the tolerance is still
  // covered, so a remainder left by rounding does not bring up the button. As drafts are excluded,
  // removing and refusing are never offered on the same line.
  const canBeRefused = !isDraft && !isSettled(details) && netCovered(coverage) > amountTolerance

  // Taking out the last line leads back to the insurance page, while with two lines the user stays
  // on the bill. A failed removal gives false, so the user stays there too, with the toast.
  async function remove() {
    const isLast = details.count === 1
    // Called before the wait, so that it starts from this page and not from wherever the user may
    // be when the host answers.
    const leadOn = fromHere()
    if ((await carryOut(host.insurerBills.removeFromBill(coverage.id))) && isLast) leadOn(() => goBack('/insurance'))
  }

  // Taking back a refusal depends only on the refused amount, so it remains possible on a settled
  // bill. After a partial refusal, both refusing the rest and taking back can be offered.
  return (
    <div data-row="" className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2.5">
      <div className="min-w-50 flex-1">
        <div className="flex flex-wrap items-center gap-2">
          <span className="font-semibold wrap-anywhere text-strong">{coverage.patientName}</span>
          {coverage.rejectedAmount > 0 && (
            <OvChip label={`Refusé ${formatMoney(coverage.rejectedAmount)}`} tone="err" />
          )}
        </div>
        <div className="body-12.5 wrap-anywhere text-muted tabular-nums">{lineDetails(row)}</div>
      </div>
      <div className="text-right tabular-nums">
        <div className="font-semibold text-strong">{formatMoney(billedFor(coverage))}</div>
        <div className="body-12.5 text-muted">
          {formatQuantity(coverage.rate)} % de {formatMoney(row.base)}
        </div>
      </div>
      <div className="flex min-w-20 touch:min-w-22">
        <OvIconButton icon={ExternalLink} label="Voir la vente" action={() => openPage(`/sales/${sale.id}`)} />
        <OvIconButton icon={Pencil} label="Corriger les numéros" action={() => showCoverageNumbersDialog(row)} />
        {isDraft && <OvIconButton icon={X} label="Retirer du bordereau" color="var(--error-text)" action={remove} />}
        {canBeRefused && (
          <OvIconButton
            icon={ShieldX}
            label="Refusé par l'assureur"
            color="var(--error-text)"
            action={() => showDialog(close => <BillRefusalDialog row={row} summary={details} close={close} />)}
            data-testid={`reject-${coverage.id}`}
          />
        )}
        {coverage.rejectedAmount > 0 && (
          <OvIconButton
            icon={Undo2}
            label="Annuler le refus"
            action={() => carryOut(takeBackRefusal(row))}
            data-testid={`take-back-${coverage.id}`}
          />
        )}
      </div>
    </div>
  )
}

/**
 * Works in three steps: the host works out the consequences, the user reads them, and the same
 * figures go back to the host with the order. A failure in the first step means that no dialog
 * opens.
 */
async function takeBackRefusal(row: CoverageRow): Promise<void> {
  const { id } = row.coverage
  const refusal = await host.insurerBills.foreseeRefusalTakenBack(id)
  const { amount, charged, paid } = refusal
  // When no other debtor is named for the line, the sentences speak of the patient.
  const debtor = otherDebtor(row) ?? 'Le patient'
  // Splits what was charged into its unpaid and paid parts. With 3,000 charged and 1,000 paid, the
  // debtor owes 2,000 less and 1,000 becomes a credit; with all 3,000 paid only the credit line
  // remains, and with nothing paid only the reduction.
  const lines = [
    coverageTitle(row),
    `${insurerDisplayName(row.insurer)} doit de nouveau ${formatMoney(amount)}.`,
    charged > paid && `${debtor} doit ${formatMoney(charged - paid)} de moins.`,
    paid > 0 &&
      `${debtor} a déjà payé ${formatMoney(paid)} : ce montant devient un avoir, qui règle d'abord ses autres dettes.`,
  ]
  const isConfirmed = await showConfirmDialog({
    title: 'Annuler le refus ?',
    message: lines.filter(Boolean).join('\n'),
    confirm: "Confirmer l'annulation",
    'data-testid': 'take-back',
  })
  // Passes on the very object that the dialog was written from, not a fresh reading.
  if (isConfirmed) await host.insurerBills.takeBackRefusal(id, refusal)
}

/**
 * The sale's reference and date come first; the member number, holder, voucher and reason for
 * refusal follow only when they are filled in. A line with none of these shows just the first two.
 */
function lineDetails({ coverage, sale }: CoverageRow): string {
  const { memberNumber, holderName, voucherNumber, rejectReason } = coverage
  const details = [
    sale.reference,
    formatDate(sale.createdAt),
    memberNumber && `N° ${memberNumber}`,
    holderName && `assuré ${holderName}`,
    voucherNumber && `bon ${voucherNumber}`,
    rejectReason,
  ]
  return details.filter(Boolean).join(' · ')
}
