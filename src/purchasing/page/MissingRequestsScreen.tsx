/*
 * Lists customers' requests under four tabs and opens the dialog to note a new one. Two queries
 * feed it: one for the requests still followed, which three predicates divide into to order,
 * ordered and arrived, and one for the closed. The chosen tab decides which rows are drawn and
 * which query's loading or failure is shown. The header leads on to a new order when something is
 * left to order and the user may go there.
 */
import { useQuery } from '@tanstack/react-query'
import { Plus, Truck } from 'lucide-react'
import { useEffect, useState } from 'react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { useLink } from '../../link/page/openLink'
import type { Topic } from '../../link/topics'
import { hasArrived, isOrderedWaiting, isWaiting, type MissingRequestView } from '../../stock/MissingRequestView'
import { askWhetherSent } from '../../stock/page/notifyMissingArrival'
import { showMissingNoteDialog } from '../../stock/page/showMissingNoteDialog'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { openPage } from '../../ui/navigation'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvVirtualList } from '../../ui/OvVirtualList'
import type { OvTone } from '../../ui/tokens'
import { MissingRequestCard } from './MissingRequestCard'

/**
 * Heads the keys of both queries; the word after it keeps their cached answers apart.
 */
const shown: Topic[] = ['missing', 'catalogue', 'lots', 'customers', 'supplierOrders']

type MissingTab = 'open' | 'ordered' | 'arrived' | 'closed'

/**
 * In the order in which the tabs are shown. Each tab needs an entry here, as the empty state looks
 * up its title by tab and counts on finding it.
 */
const tabs: { tab: MissingTab; label: string; tone: OvTone; nothing: string }[] = [
  { tab: 'open', label: 'À commander', tone: 'brand', nothing: 'Rien à commander' },
  { tab: 'ordered', label: 'Commandés', tone: 'brand', nothing: 'Aucun manquant commandé' },
  { tab: 'arrived', label: 'Arrivés', tone: 'ok', nothing: 'Aucune arrivée à annoncer' },
  { tab: 'closed', label: 'Clos', tone: 'brand', nothing: 'Aucun manquant clos' },
]

/**
 * Outside the component, so the list gets the same function at each render.
 */
const idOf = ({ request }: MissingRequestView) => request.id

/** What customers asked for and the shop lacked: to order, on its way, arrived, done with. */
export function MissingRequestsScreen() {
  // The tabs for followed requests share this one answer, so switching between them needs no new
  // query and their counts come from the same moment.
  const followed = useQuery({ queryKey: [shown, 'followed'], queryFn: () => host.missing.list() })
  const closed = useQuery({ queryKey: [shown, 'closed'], queryFn: () => host.missing.list(true) })
  // Lists are empty while their query loads. The chips therefore show no count until the followed
  // requests are there, or they would announce a false 0.
  const requests: Record<MissingTab, MissingRequestView[]> = {
    open: followed.data?.filter(isWaiting) ?? [],
    ordered: followed.data?.filter(isOrderedWaiting) ?? [],
    arrived: followed.data?.filter(hasArrived) ?? [],
    closed: closed.data ?? [],
  }
  // Stays undefined until the user picks a tab. Until then the tab follows the data: to order
  // while loading, then arrived as soon as there is something to announce. After a pick, new
  // arrivals no longer move the user elsewhere.
  const [chosenTab, setTab] = useState<MissingTab>()
  const shownTab = chosenTab ?? (requests.arrived.length > 0 ? 'arrived' : 'open')

  const link = useLink(({ state }) => state)
  // Runs when the screen appears with the link open, and again each time the link comes back to
  // open after another state, not at every render.
  useEffect(() => {
    if (link === 'open') askWhetherSent()
  }, [link])

  // The closed tab never has a count. OvLoaded is given only the query behind the shown tab, so a
  // failure to load the closed requests doesn't hide the followed ones.
  return (
    <OvPageScaffold
      title="Manquants"
      backRoute="/dashboard"
      actions={<MissingRequestsActions isAnyToOrder={requests.open.length > 0} />}
    >
      <div className="flex h-full flex-col">
        <div className="flex shrink-0 gap-2 overflow-x-auto p-3 [scrollbar-width:none]">
          {tabs.map(({ tab, label, tone }) => (
            <OvFilterChip
              key={tab}
              label={label}
              tone={tone}
              count={tab === 'closed' || !followed.data ? undefined : requests[tab].length}
              selected={tab === shownTab}
              action={() => setTab(tab)}
            />
          ))}
        </div>
        <div className="min-h-0 flex-1">
          <OvLoaded query={shownTab === 'closed' ? closed : followed} failure="Impossible de charger les manquants">
            {() =>
              requests[shownTab].length > 0 ? (
                <OvVirtualList rows={requests[shownTab]} keyOf={idOf} rowHeight={84} className="h-full px-3">
                  {view => <MissingRequestCard view={view} />}
                </OvVirtualList>
              ) : (
                <OvEmptyState
                  pattern="corner"
                  title={tabs.find(({ tab }) => tab === shownTab)!.nothing}
                  text="Un article demandé et absent se note à la caisse, ou ici."
                />
              )
            }
          </OvLoaded>
        </div>
      </div>
    </OvPageScaffold>
  )
}

function MissingRequestsActions({ isAnyToOrder }: { isAnyToOrder: boolean }) {
  // The same path is checked for permission and opened, so the button shows only to users who can
  // see that page.
  const newOrder = '/purchases/orders/new'
  // The permissions come from a hook, so they are read at each render, before isAnyToOrder is
  // looked at; moving the call behind that condition would break the rules of hooks.
  const canOrder = isRouteVisible(newOrder, usePermissionSet())
  return (
    <>
      {canOrder && isAnyToOrder && (
        <HeaderActionButton
          icon={Truck}
          label="Commander"
          action={() => openPage(newOrder)}
          data-testid="missing-order"
        />
      )}
      <HeaderActionButton
        icon={Plus}
        label="Noter"
        primary
        action={() => showMissingNoteDialog()}
        data-testid="missing-new"
      />
    </>
  )
}
