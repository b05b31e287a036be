/*
 * Shows what is owed when a device goes back and collects the payment, the warranty and a comment.
 * The amounts come from the same calculation the host uses, redone at each render from the typed
 * sum and the chosen method. Confirming first obtains the rights that an unpaid rest requires,
 * then sends the choice together with the values on display, so the host can refuse it if the
 * repair has changed meanwhile. The dialog closes with the result once the host has accepted.
 */
import { CircleAlert, HandCoins, Info, type LucideIcon, TriangleAlert } from 'lucide-react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { useAuth } from '../../auth/page/useAuth'
import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { creditReasons } from '../../customers/CreditSituation'
import { paysCredit } from '../../customers/paysCredit'
import { host, useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { useActivePaymentMethods } from '../../settings/page/usePaymentMethods'
import { AmountField } from '../../ui/AmountField'
import { AmountSummaryLine } from '../../ui/AmountSummaryLine'
import { FormDialog } from '../../ui/FormDialog'
import { OvCallout } from '../../ui/OvCallout'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { namedOptions } from '../../ui/optionsOf'
import { QuantityField } from '../../ui/QuantityField'
import { type OvTone, toneColorPair } from '../../ui/tokens'
import { useForm } from '../../ui/useForm'
import { type HandBackChoice, type HandBackFigures, type HandBackResult, handBackFigures } from '../handBackFigures'
import { balanceDue, customerNameOf, deviceLabel, type RepairJob, repairTotal, shownRepair } from '../RepairJob'

interface HandBackDialogProps {
  job: RepairJob
  /** Of the shop, in days. */
  usualWarranty: number
  /**
   * Called without a result when the user dismisses the dialog, and with one after a hand-back.
   */
  close: (result?: HandBackResult) => void
}

/** What is billed and paid when the device goes back to its owner. */
export function HandBackDialog({ job, usualWarranty, close }: HandBackDialogProps) {
  const sessionId = useAuth(({ openSession }) => openSession?.id)
  // The host applies the same filter, so a method left out here would be refused there as well.
  const methods = useActivePaymentMethods().filter(paysCredit)
  const due = balanceDue(job)
  const shown = shownRepair(job)
  // Asking what would remain on credit if nothing were received gives the full sum to pay now,
  // after advance and credit note.
  const toPay = handBackFigures(shown, 0, true).credit
  // The field takes whole amounts, hence the rounding. It starts blank when there is nothing to
  // pay.
  const wholeToPay = toPay > 0 ? amountFieldText(Math.round(toPay)) : ''
  const { form, change, field } = useForm({
    received: wholeToPay,
    methodId: undefined as number | undefined,
    warranty: String(usualWarranty),
    comment: '',
  })
  // Before the user picks one, the first cash method is used, or else the first in the list. With
  // no methods at all it stays undefined.
  const method = methods.find(({ id }) => id === form.methodId) ?? methods.find(({ isCash }) => isCash) ?? methods[0]
  const { isReady } = shown
  // The received field is hidden when nothing is due, so its content is ignored and 0 is sent.
  // Likewise the warranty counts only for a ready device.
  const choice: HandBackChoice = {
    shown,
    amountReceived: due > 0 ? readAmountField(form.received) : 0,
    paymentMethodId: method?.id ?? null,
    warrantyDays: isReady ? Number(form.warranty) : 0,
    comment: form.comment,
  }
  // Computed like the host's own figures, so the notices below announce what it will do.
  const figures = handBackFigures(shown, choice.amountReceived, method?.isCash ?? false)
  const { credit, refund, change: moneyBack } = figures
  // Mirrors the host's rule: a hand-back where no money moves, for instance one wholly on credit,
  // needs no open session.
  const isClosed = (choice.amountReceived > 0 || refund > 0) && sessionId === undefined
  // Change is given on cash only, so a card payment above the sum due disables the confirm button.
  const isTooMuch = moneyBack > 0 && !method?.isCash
  const { busy, error, handBack } = useHandBack(job, close)

  /** A sum that covers everything, such as a banknote, becomes what there is to pay. A part stays. */
  function pickMethod(methodId: number) {
    // Picking the method already selected changes nothing in the sum.
    const isCovered = methodId !== method?.id && credit === 0
    // With 7500 to pay and 10000 typed as cash, switching to a card puts 7500 back, since 10000
    // would be too much there. With 5000 typed, 2500 remains on credit and the 5000 is kept.
    change({ methodId, received: isCovered ? wholeToPay : form.received })
  }

  return (
    <FormDialog
      title={isReady ? "Rendre l'appareil réparé" : 'Rendre sans réparation'}
      width={460}
      confirm="Rendre l'appareil"
      confirmIcon={HandCoins}
      submit={isClosed || isTooMuch ? undefined : () => handBack(choice, credit, sessionId ?? null)}
      busy={busy}
      error={error}
      close={() => close()}
      data-testid="repair-deliver-confirm"
    >
      <p className="font-semibold text-strong">
        {deviceLabel(job)} — {customerNameOf(job)}
      </p>
      {!isReady && (
        <ToneNotice
          tone="warn"
          text="L'appareil n'est pas à l'étape « Prêt » : il sera marqué « Rendu sans réparation ». Facturez seulement ce qui reste dans les lignes (diagnostic…)."
        />
      )}
      <MoneyRows job={job} figures={figures} />
      {due > 0 && (
        <div className="flex gap-3">
          <OvSelect
            label="Paiement"
            value={method?.id ?? null}
            options={namedOptions(methods)}
            onChange={pickMethod}
            className="flex-1"
          />
          <AmountField
            whole
            label="Montant reçu"
            autoFocus
            {...field('received')}
            className="w-37.5"
            data-testid="repair-deliver-paid"
          />
        </div>
      )}
      {due > 0 && credit > 0 && <CreditNotice credit={credit} hasCustomer={job.repair.customerId !== null} />}
      {moneyBack > 0 &&
        (isTooMuch ? (
          <ToneNotice tone="err" text={`Au plus ${formatMoney(due)} : la monnaie ne se rend que sur des espèces.`} />
        ) : (
          <ToneNotice tone="info" text={`Monnaie à rendre : ${formatMoney(moneyBack)}`} />
        ))}
      {isReady && <QuantityField label="Garantie (jours, 0 = sans garantie)" whole {...field('warranty')} />}
      <OvTextField label="Commentaire (facultatif)" {...field('comment')} />
      {isClosed && <ToneNotice tone="err" text="Ouvrez la caisse pour encaisser ou rendre de l'argent." />}
    </FormDialog>
  )
}

function useHandBack(job: RepairJob, close: HandBackDialogProps['close']) {
  const recording = useRecording()
  const { busy, error, submit } = useSubmission()
  const { id, reference, customerId } = job.repair

  /** What stays unpaid takes the rights that any credit takes. */
  async function isCreditAllowed(credit: number): Promise<boolean> {
    // Without a registered customer no right is asked, because the host refuses such a credit
    // whoever the user is.
    if (credit === 0 || customerId === null) return true
    const amount = formatMoney(credit)
    const reason = `Crédit de ${amount} pour ${customerNameOf(job)} (réparation ${reference})`
    // The right to sell on credit comes first; when it is denied, the customer's situation isn't
    // even fetched.
    if (!(await requirePermission('pos.credit_sale', reason, recording.key, credit))) return false
    // Fetched at this moment rather than when the dialog opened, so the latest situation counts.
    // The new credit is included in the assessment.
    const reasons = creditReasons(await host.credits.situation(customerId), credit)
    const risk = `Crédit de ${amount} malgré : ${reasons.join(' ')}`
    // No objection means no second right. Otherwise the request lists the objections, so whoever
    // grants it sees the risk.
    return reasons.length === 0 || requirePermission('credits.override', risk, recording.key, credit)
  }
  const handBack = (choice: HandBackChoice, credit: number, sessionId: number | null) =>
    submit(async () => {
      // When a right is denied nothing is sent and the dialog stays open with its entries. The
      // host checks the same rights again.
      if (await isCreditAllowed(credit)) close(await recording.repairs.handBack(id, choice, sessionId))
    })
  return { busy, error, handBack }
}

/**
 * Only errors and warnings have an icon of their own; other tones fall back on the information
 * icon.
 */
const noticeIcon: Partial<Record<OvTone, LucideIcon>> = { err: CircleAlert, warn: TriangleAlert }

const ToneNotice = ({ tone, text }: { tone: OvTone; text: string }) => (
  <OvCallout icon={noticeIcon[tone] ?? Info} tone={tone} title={text} />
)

/**
 * The same unpaid rest is a warning or an error depending on the customer: it can go on a
 * registered account, but nowhere without one.
 */
const CreditNotice = ({ credit, hasCustomer }: { credit: number; hasCustomer: boolean }) =>
  hasCustomer ? (
    <ToneNotice tone="warn" text={`Reste ${formatMoney(credit)} à crédit sur le compte du client.`} />
  ) : (
    <ToneNotice
      tone="err"
      text={`Reste ${formatMoney(credit)} : un crédit demande un client enregistré (modifiez la fiche).`}
    />
  )

function MoneyRows({ job, figures }: { job: RepairJob; figures: HandBackFigures }) {
  const { depositAmount, estimatedPrice } = job.repair
  const { refund, byCreditNote } = figures
  const total = repairTotal(job)
  const due = balanceDue(job)
  // The credit note row appears only when something is due and the customer has one, and it shows
  // the part used, not the whole note.
  const { isReady, creditNote } = shownRepair(job)
  // The customer has it on paper, and a line may have been forgotten.
  const isOtherwise = isReady && estimatedPrice !== null && estimatedPrice !== total
  // The last row is either a refund or a sum to pay, never both. With 7000 due and 2000 covered by
  // a credit note, it asks for 5000. The estimate appears only for a ready device whose total
  // differs from it.
  return (
    <div className="flex flex-col gap-1">
      {isOtherwise && <AmountSummaryLine label="Prix estimé" amount={estimatedPrice} color={toneColorPair('warn')} />}
      <AmountSummaryLine label="Total" amount={total} />
      {depositAmount > 0 && <AmountSummaryLine label="Acompte déjà versé" amount={depositAmount} />}
      {due > 0 && creditNote > 0 && <AmountSummaryLine label="Avoir déduit" amount={byCreditNote} />}
      {refund > 0 ? (
        <AmountSummaryLine label="Acompte à rendre" amount={refund} emphasised />
      ) : (
        <AmountSummaryLine label="À payer maintenant" amount={due - byCreditNote} emphasised />
      )}
    </div>
  )
}
