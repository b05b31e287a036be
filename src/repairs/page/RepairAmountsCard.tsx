/*
 * Card that adds up a repair's money and offers the cash actions that go with it. The status
 * splits it in two: a finished repair shows how it was settled and has no buttons, while an open
 * one shows the balance and the buttons to hand back the device or move an advance. Everything is
 * worked out from the job on each render. The advance buttons also depend on the open session,
 * whose id is passed on to the dialog.
 */
import { Banknote, HandCoins } from 'lucide-react'
import { useAuth } from '../../auth/page/useAuth'
import { AmountSummaryLine } from '../../ui/AmountSummaryLine'
import { OvButton } from '../../ui/OvButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showDialog } from '../../ui/showDialog'
import { toneColorPair } from '../../ui/tokens'
import { type RepairJob, repairTotal, statusOf, unbilledEstimate } from '../RepairJob'
import { isFinished } from '../RepairStatus'
import { RepairAdvanceDialog } from './RepairAdvanceDialog'
import { handBackRepair } from './repairActions'

/** What the repair costs, and what has been paid of it. */
export function RepairAmountsCard({ job }: { job: RepairJob }) {
  const { depositAmount } = job.repair
  const total = repairTotal(job)
  // Decides both the line under the total and whether the buttons appear, so a finished repair
  // can't take or return an advance from here.
  const isDone = isFinished(statusOf(job))
  return (
    <OvSectionCard>
      <OvSectionHeading icon={Banknote} hue="sky" title="Montants" />
      <div className="mt-3 mb-2 flex items-baseline gap-3 border-b border-card pb-3">
        <span className="flex-1 font-semibold text-strong">Total</span>
        <OvMoneyText amount={total} size={28} align="right" />
      </div>
      {depositAmount > 0 && <AmountSummaryLine label="Acompte versé" amount={depositAmount} />}
      {isDone ? <Settlement job={job} /> : <StillToPay job={job} />}
      {job.profit !== null && job.items.length > 0 && (
        <AmountSummaryLine
          label="Bénéfice (pièces au prix d'achat)"
          amount={job.profit}
          color={job.profit < 0 ? toneColorPair('err') : undefined}
        />
      )}
      {!isDone && <PaymentButtons job={job} />}
    </OvSectionCard>
  )
}

/**
 * The order of the tests matters: a recorded sale wins even when an advance was paid, and only
 * without a sale does a positive advance read as given back. With neither, there was nothing to
 * pay.
 */
function Settlement({ job: { repair } }: { job: RepairJob }) {
  const text =
    repair.saleId !== null ? 'Vente enregistrée en caisse' : repair.depositAmount > 0 ? 'Acompte rendu' : 'Rien à payer'
  return (
    <div className="flex gap-3 py-0.5">
      <span className="flex-1 text-secondary">Règlement</span>
      <span className="font-semibold text-strong">{text}</span>
    </div>
  )
}

function StillToPay({ job }: { job: RepairJob }) {
  const { depositAmount } = job.repair
  // An unrepairable device drops the estimate, so its customer owes only what repairTotal counts.
  const estimate = statusOf(job) === 'unrepairable' ? 0 : unbilledEstimate(job)
  // With a total of 10 000, an unbilled estimate of 5 000 and an advance of 8 000, 7 000 is left
  // to pay. With an advance of 20 000 the result is -5 000, shown below as 5 000 to give back.
  const due = repairTotal(job) + estimate - depositAmount
  if (due < 0) return <AmountSummaryLine label="Acompte à rendre" amount={-due} color={toneColorPair('info')} />
  return (
    <AmountSummaryLine
      label={estimate > 0 ? 'Reste à payer (estimé)' : 'Reste à payer'}
      amount={due}
      emphasised
      color={toneColorPair(due > 0 ? 'warn' : 'ok')}
    />
  )
}

function PaymentButtons({ job }: { job: RepairJob }) {
  const sessionId = useAuth(({ openSession }) => openSession?.id)
  // Builds the click handler for either direction, or undefined when no session is open; testing
  // sessionId here also narrows it to the number the dialog requires.
  const moveAdvance = (isReturned: boolean) =>
    sessionId === undefined
      ? undefined
      : () =>
          showDialog(close => (
            <RepairAdvanceDialog repair={job.repair} isReturned={isReturned} sessionId={sessionId} close={close} />
          ))
  // Undefined while the till is closed, which switches the button's label as well as leaving it
  // without an action.
  const collect = moveAdvance(false)
  return (
    <div className="mt-3.5 flex flex-col gap-2.5">
      <OvButton
        label="Rendre au client"
        icon={HandCoins}
        size="large"
        expand
        action={() => handBackRepair(job)}
        data-testid="repair-deliver"
      />
      <OvButton
        label={collect ? 'Encaisser un acompte' : 'Acompte (caisse fermée)'}
        variant="secondary"
        expand
        action={collect}
        data-testid="repair-add-deposit"
      />
      {job.repair.depositAmount > 0 && (
        <OvButton
          label="Rendre ou corriger un acompte"
          variant="ghost"
          expand
          action={moveAdvance(true)}
          data-testid="repair-return-deposit"
        />
      )}
    </div>
  )
}
