/*
 * Lists the sessions that the host reports as left open, each with its user's name, its opening
 * time and a button that leads to the closing page for that session. One permission governs both
 * the query and the output, so a user without it neither asks the host nor sees the section.
 */
import { useQuery } from '@tanstack/react-query'
import { Lock, TriangleAlert } from 'lucide-react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { SummarySection } from './SummarySection'

/** The drawers that others have left open: somebody has to count them. */
export function AbandonedSessions() {
  const maySettle = usePermissionSet().allows('cash.movements')
  const { data: sessions = [] } = useQuery({
    queryKey: [['session', 'users'], 'abandoned'],
    queryFn: () => host.till.abandonedSessions(),
    enabled: maySettle,
    // Who signs out changes no data.
    refetchOnMount: 'always',
  })
  // While the query loads, sessions is the empty list given as default, so the section stays
  // hidden. The permission is tested here as well because a disabled query can still return
  // sessions from the cache.
  if (!maySettle || sessions.length === 0) return null
  return (
    <SummarySection icon={TriangleAlert} title="Caisses restées ouvertes">
      {sessions.map(({ register: { id, openedAt }, userName }) => (
        <div key={id} className="flex items-center gap-3 border-card py-2.5 not-first:border-t">
          <span className="min-w-0 flex-1">
            <span className="block truncate font-semibold">{userName ?? 'Compte supprimé'}</span>
            <span className="block body-12.5 text-muted tabular-nums">Ouverte le {formatDateTime(openedAt)}</span>
          </span>
          <OvButton
            label="Compter et fermer"
            icon={Lock}
            variant="secondary"
            size="small"
            action={() => openPage(`/cash-register/close?session=${id}`)}
          />
        </div>
      ))}
    </SummarySection>
  )
}
