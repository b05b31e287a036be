/*
 * Takes the counted cash of a session, shows how far it lies from the expected cash, and closes
 * the register with it. Submitting the form moves the focus to the close button and closes
 * nothing; pressing that button checks the amount, has a wide gap confirmed, calls closeRegister
 * through recordHeard and opens the closing dialog. The expected figure is held twice: the live
 * prop feeds the display and the confirmation, while the copy made at the last edit of the count
 * goes to closeRegister.
 */
import { Banknote, Lock } from 'lucide-react'
import { useRef, useState } from 'react'
import { parseAmountText } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import { failureText } from '../../link/failureText'
import { useRecording } from '../../link/page/host'
import { recordHeard } from '../../link/page/recordHeard'
import { FigureField } from '../../ui/FigureField'
import { Form } from '../../ui/Form'
import { OvButton } from '../../ui/OvButton'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvTextArea } from '../../ui/OvTextArea'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { doubleClickTime } from '../../ui/spareSecondPress'
import type { CashSessionReport } from '../CashSessionReport'
import { CashGapBanner } from './CashGapBanner'
import { printZReport, showRegisterClosed } from './RegisterClosedDialog'

/** The drawer is counted, and with that the session closed. */
export function CountingCard({ report: { register, expectedCash } }: { report: CashSessionReport }) {
  const recording = useRecording()
  const [counted, setCounted] = useState('')
  // The expectation at the moment the count was typed. useState reads its argument on mount alone,
  // so a later change of the prop leaves this copy behind until the next edit.
  const [expectedThen, setExpectedThen] = useState(expectedCash)
  const [notes, setNotes] = useState('')
  const [printZ, setPrintZ] = useState(true)
  const [isMissing, setMissing] = useState(false)
  const amount = parseAmountText(counted)
  const [isClosing, setClosing] = useState(false)
  const closeButton = useRef<HTMLButtonElement>(null)
  // Minus infinity makes the difference in press infinite, so a click without any Enter before it
  // goes through. A 0 could block a click made soon after the page was loaded.
  const ledToButtonAt = useRef(Number.NEGATIVE_INFINITY)

  /** A closed till stays closed: Enter leads to the button, past the gap, and a hasty second one does nothing there. */
  function leadToButton() {
    ledToButtonAt.current = performance.now()
    closeButton.current?.focus()
  }

  function press() {
    // The second Enter of a quick pair lands on the button that the first one focused, and is
    // dropped when it comes within doubleClickTime.
    if (performance.now() - ledToButtonAt.current > doubleClickTime) closeRegisterAndPrint()
  }

  async function closeRegisterAndPrint() {
    setMissing(!counted)
    // Compared with null, so an amount of 0 can close a session. The question comes before
    // isClosing is set: whoever declines finds the form as it was.
    if (amount === null || isClosing || !(await confirmCount(amount, expectedCash))) return
    setClosing(true)
    try {
      const { till } = recording
      const close = () => till.closeRegister(register.id, amount, expectedThen, trimmedOrNull(notes))
      const report = await recordHeard(recording, close)
      // Printing starts here, once the close has succeeded, and its promise is handed over without
      // being awaited. isClosing stays true from now on, so the same card can't close twice.
      showRegisterClosed(report, printZ ? printZReport(register.id) : undefined)
    } catch (error) {
      showAppSnack(failureText(error), { error: true })
      // A count typed while 50 000 was expected is stale once 52 000 is, so it is emptied and has
      // to be entered again, which also renews expectedThen. With an unchanged expectation the
      // text stays for another try.
      if (expectedThen !== expectedCash) setCounted('')
      setClosing(false)
    }
  }

  return (
    <OvSectionCard className="flex flex-col gap-4">
      <div className="flex items-center gap-2.5">
        <OvIconBadge icon={Banknote} hue="indigo" size={34} />
        <h3 className="display-17">Comptage</h3>
      </div>
      <p className="text-secondary">Comptez les billets et les pièces du tiroir, puis saisissez le total.</p>
      <Form submit={leadToButton}>
        <FigureField
          label="Espèces comptées *"
          icon={Banknote}
          autoFocus
          value={counted}
          onChange={text => {
            // Each edit ties the count to the expectation of this moment; without that, the pair
            // sent to closeRegister would not belong together.
            setCounted(text)
            setExpectedThen(expectedCash)
            setMissing(false)
          }}
          error={isMissing && 'Saisissez le montant compté'}
          data-testid="closing-amount"
        />
        {amount === null ? (
          <ExpectedBox amount={expectedCash} />
        ) : (
          <CashGapBanner difference={amount - expectedCash} large />
        )}
        <OvTextArea
          label="Notes (optionnel)"
          hint="Explication d'un écart, incident…"
          rows={4}
          value={notes}
          onChange={setNotes}
        />
        <OvCheckbox label="Imprimer le rapport Z" checked={printZ} onChange={setPrintZ} />
      </Form>
      <OvButton
        ref={closeButton}
        label={isClosing ? 'Fermeture en cours…' : 'Fermer la caisse'}
        icon={Lock}
        variant="danger"
        size="large"
        expand
        busy={isClosing}
        action={press}
        data-testid="close-register"
      />
    </OvSectionCard>
  )
}

/** A figure too many or too few is no gap, and can't be corrected in a closed till. */
async function confirmCount(counted: number, expected: number): Promise<boolean> {
  // Up to half of the expected cash may be off without a question: for 40 000 expected, 20 000 and
  // 60 000 pass and 19 999 asks. With 0 expected, any other count asks.
  if (Math.abs(counted - expected) <= Math.abs(expected) / 2) return true
  return showConfirmDialog({
    title: 'Fermer avec cet écart ?',
    message: `Compté : ${formatMoney(counted)} pour ${formatMoney(expected)} attendus.\nUne caisse fermée ne se corrige plus.`,
    confirm: 'Fermer quand même',
    danger: true,
    'data-testid': 'confirm-count',
  })
}

/**
 * Stands where the gap banner will be, as long as the count gives no amount.
 */
function ExpectedBox({ amount }: { amount: number }) {
  return (
    <div className="flex items-center justify-between gap-3 rounded-[14px] bg-fill px-3.5 py-3.5">
      <span className="font-bold">Attendu dans le tiroir</span>
      <OvMoneyText amount={amount} size={24} className="shrink-0" />
    </div>
  )
}
