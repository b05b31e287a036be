/*
 * Finds the session to close, loads its report and lays the summary beside the counting card. The
 * id is settled once when the screen mounts, and whether the session was open is settled once when
 * its report is first shown, so closing it does not swap the view under the user. Without an id,
 * or with a session already closed by then, the empty state appears instead.
 */
import { useState } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { formatAtMoment, ofName } from '../../common/format'
import { go, useIdParameter } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import type { CashSessionReport } from '../CashSessionReport'
import { CountingCard } from './CountingCard'
import { SessionSummaryPanel } from './SessionSummaryPanel'
import { useSessionReport } from './useSessionReport'

/** Closes the user's own session or, as `/cash-register/close?session=12`, one that was left open. */
export function CashRegisterCloseScreen() {
  // An id in the address wins over the user's own session: with `?session=12`, session 12 is shown
  // even to somebody who has session 15 open.
  const abandonedId = useIdParameter('session')
  // The session stays in view once it is closed, under the dialog that says so.
  const [registerId] = useState(() => abandonedId ?? useAuth.getState().openSession?.id)
  return (
    <OvPageScaffold title="Fermer la caisse" backRoute="/cash-register" showNavigation={false}>
      {registerId === undefined ? <NothingOpen /> : <Closing registerId={registerId} />}
    </OvPageScaffold>
  )
}

const NothingOpen = () => (
  <OvEmptyState
    pattern="corner"
    title="Aucune caisse ouverte"
    action={<OvButton label="Retour" variant="secondary" action={() => go('/cash-register')} />}
  />
)

/**
 * The report has to be there before SessionToClose mounts, because that component takes its
 * initial state from the status in it.
 */
function Closing({ registerId }: { registerId: number }) {
  const report = useSessionReport(registerId)
  return (
    <OvLoaded query={report} failure="Impossible de charger la caisse">
      {report => <SessionToClose report={report} />}
    </OvLoaded>
  )
}

function SessionToClose({ report }: { report: CashSessionReport }) {
  const userId = useAuth(({ user }) => user?.id)
  // After a reload, the address may still name one that has been closed here.
  const [wasOpen] = useState(report.register.status === 'open')
  if (!wasOpen) return <NothingOpen />
  const { register, userName } = report
  // A drawer of somebody else is announced with its owner's name, so that whoever counts it sees
  // that it is not their own.
  const whose = register.userId === userId ? 'Caisse' : `Caisse ${ofName(userName)}`
  return (
    <div className="@container">
      <p className="px-3 pt-3 text-center font-semibold">
        {whose} ouverte {formatAtMoment(register.openedAt)}
      </p>
      <div className="mx-auto grid max-w-166 items-start gap-4 p-3 @min-[920px]:max-w-266 @min-[920px]:grid-cols-[11fr_10fr]">
        <SessionSummaryPanel report={report} detailed />
        <CountingCard report={report} />
      </div>
    </div>
  )
}
