import { useState } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { go, useIdParameter } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { CountingCard } from './CountingCard'
import { SessionSummaryPanel } from './SessionSummaryPanel'
import { useSessionReport } from './useSessionReport'

/** Closes the user's own session or, as `/cash-register/close?session=12`, one that was left open. */
export function CashRegisterCloseScreen() {
  const abandonedId = useIdParameter('session')
  // The session stays in view once it is closed, under the dialog that says so.
  const [registerId] = useState(() => abandonedId ?? useAuth.getState().openSession?.id)
  return (
    <OvPageScaffold title="Fermer la caisse" backRoute="/cash-register" showNavigation={false}>
      {registerId === undefined ? (
        <OvEmptyState
          pattern="corner"
          title="Aucune caisse ouverte"
          action={<OvButton label="Retour" variant="secondary" action={() => go('/cash-register')} />}
        />
      ) : (
        <Closing registerId={registerId} />
      )}
    </OvPageScaffold>
  )
}

function Closing({ registerId }: { registerId: number }) {
  const report = useSessionReport(registerId)
  const userId = useAuth(({ user }) => user?.id)
  return (
    <OvLoaded query={report} failure="Impossible de charger la caisse">
      {report => (
        <div className="@container">
          {report.register.userId !== userId && (
            <p className="px-3 pt-3 text-center font-semibold">Caisse de {report.userName}</p>
          )}
          <div className="mx-auto grid max-w-160 items-start gap-4 p-3 @min-[920px]:max-w-268 @min-[920px]:grid-cols-[11fr_10fr]">
            <SessionSummaryPanel report={report} detailed />
            <CountingCard report={report} />
          </div>
        </div>
      )}
    </OvLoaded>
  )
}
