/*
 * Form for the float with which the user's cash session starts. The amount is kept as text, filled
 * by typing or by a chip, and parsed only when the session is opened. The button and the Enter key
 * differ on an empty field: the button takes it as 0, while Enter asks for an amount. If a
 * colleague counted the user's last session, a callout above the form says so.
 */
import { Banknote, Lock, LogOut, Wallet } from 'lucide-react'
import { useState } from 'react'
import { ErrorBox } from '../../auth/page/ErrorBox'
import { logout, useAuth } from '../../auth/page/useAuth'
import { parseAmountText } from '../../common/fieldFormat'
import { formatAtMoment, formatCount, formatDateTime } from '../../common/format'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FigureField } from '../../ui/FigureField'
import { Form } from '../../ui/Form'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { useClock } from '../../ui/useClock'
import { useKeyboardHeight } from '../../ui/useKeyboardHeight'
import { mayLeaveForms } from '../../ui/useUnsavedChanges'
import { isCountedByColleague } from '../countedBy'
import { useClosedSessions } from './PreviousClosingsList'

/** Asked for only when a form below would be lost: nothing else is begun here. */
async function signOut(): Promise<void> {
  // If the user chooses to stay with an unfinished form, nothing happens and they remain signed
  // in.
  if (await mayLeaveForms()) await logout()
}

/**
 * Offered as chips below the field, in this order.
 */
const usualFloats = [0, 10_000, 25_000, 50_000, 100_000]

/** Once the till is open, the router leads on to the selling screen. */
export function CashRegisterOpenScreen() {
  const recording = useRecording()
  const userName = useAuth(({ user }) => user?.name)
  const now = useClock(() => formatDateTime(new Date()))
  // Text and not a number, because an empty field and a typed 0 have to stay distinct: Enter
  // refuses the first and accepts the second.
  const [float, setFloat] = useState('')
  // Set by the Enter key alone. The message also requires the field to be empty, so it goes away
  // as soon as something is typed, without a reset.
  const [isMissing, setMissing] = useState(false)
  const { busy, error, submit } = useSubmission()
  const hasKeyboard = useKeyboardHeight() > 0

  async function open() {
    // An empty field counts as 0 here. Text that cannot be read as an amount gives null.
    const amount = float ? parseAmountText(float) : 0
    // Compared with null because 0 is a valid float and would fail a test for truth. On null
    // nothing is sent. The last step drops what openRegister returns, so submit receives a promise
    // without a value.
    if (amount !== null) await submit(() => recording.till.openRegister(amount).then(() => undefined))
  }

  /** This page may come by itself while somebody is about to press Enter for something else. */
  function openByKey() {
    // The test is on the text, so "0" counts as filled in, although the amount it stands for is
    // zero.
    setMissing(!float)
    if (float) open()
  }

  return (
    <OvPageScaffold title="Ouverture de caisse" backRoute="/cash-register" showNavigation={false}>
      <div className="mx-auto flex min-h-full max-w-126 flex-col items-center justify-center gap-3 p-3 text-center">
        {/* Makes room for the button, which the tablet's keyboard would cover. */}
        {!hasKeyboard && <OvIconBadge icon={Wallet} hue="indigo" size={56} />}
        <div>
          <h2 className="display-24">Ouverture de caisse</h2>
          <p className="mt-1 body-15 text-secondary">Bienvenue, {userName ?? 'Utilisateur'}</p>
          <p className="body-13 text-muted tabular-nums">{now}</p>
        </div>
        <ClosedByColleague />
        <OvSectionCard className="flex w-full flex-col gap-3">
          <div className="flex items-center gap-2 font-bold">
            <Icon icon={Banknote} />
            Fond de caisse
          </div>
          <p className="text-left body-13 text-muted">Entrez le montant disponible dans la caisse</p>
          <Form submit={openByKey}>
            <FigureField
              aria-label="Fond de caisse"
              icon={Banknote}
              hint="0"
              centred
              autoFocus
              value={float}
              onChange={setFloat}
              error={isMissing && !float && 'Saisissez le montant, ou 0'}
            />
          </Form>
          <div className="flex flex-wrap justify-center gap-2">
            {usualFloats.map(amount => {
              // A chip writes its formatted text into the field and is selected while the field
              // holds exactly that text. The same amount written with other spacing would open the
              // till with the same float but leave the chip unselected.
              const text = formatCount(amount)
              return (
                <OvFilterChip
                  key={amount}
                  label={text}
                  hue="indigo"
                  selected={float === text}
                  action={() => setFloat(text)}
                />
              )
            })}
          </div>
        </OvSectionCard>
        {error && <ErrorBox text={error} />}
        <div className="flex w-full flex-wrap gap-3">
          <OvButton
            label="Se déconnecter"
            icon={LogOut}
            variant="secondary"
            size="large"
            action={busy ? undefined : signOut}
          />
          <OvButton
            label={busy ? 'Ouverture...' : 'Ouvrir la caisse'}
            size="large"
            busy={busy}
            action={open}
            className="grow"
          />
        </div>
      </div>
    </OvPageScaffold>
  )
}

/** Why somebody who was selling stands here. */
function ClosedByColleague() {
  const userId = useAuth(({ user }) => user?.id)
  // Takes the first closed session of this user, so it is the last one only as long as the list
  // puts the latest first.
  const last = useClosedSessions().find(({ register }) => register.userId === userId)?.register
  // Stays empty when the list holds no closed session of this user, or when the notes do not say
  // that a colleague counted it. Of the notes, the callout shows the first line: "A", a line break
  // and "B" would give "A".
  if (!last?.closedAt || !isCountedByColleague(last.notes)) return null
  return (
    <div className="w-full text-left">
      <OvCallout
        icon={Lock}
        tone="warn"
        title={`Votre caisse a été fermée ${formatAtMoment(last.closedAt)}`}
        text={last.notes?.split('\n')[0]}
      />
    </div>
  )
}
