/*
 * Shows the dining room: figures for the whole of it, a filter by area, the tables as tiles, and
 * the counter orders beside them when there are some. The settings decide whether the room is
 * shown at all and which counter orders can be started from the header. Once the room has loaded,
 * Room narrows the tables to the chosen area, while RoomFigures still gets the full list. The
 * choice of area is the only state kept here, and it is lost when the screen closes.
 */
import { Bike, Settings, ShoppingBag } from 'lucide-react'
import { useState } from 'react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatMoney, plural } from '../../common/format'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { go, openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import type { DiningRoom, DiningTableStatus } from '../DiningRoom'
import { DiningTableTile, tableStates } from './DiningTableTile'
import { startCounterOrder } from './openDining'
import { TakeawayOrdersPanel } from './TakeawayOrdersPanel'
import { useDiningRoom } from './useDiningRoom'
import { useRestaurantSettings } from './useRestaurantSettings'

/** The tables with what goes on there, and the orders beside them. */
export function DiningRoomScreen() {
  const { data: settings } = useRestaurantSettings()
  const permissions = usePermissionSet()
  // Called before the early return below, although its result isn't used there: React needs the
  // same hooks in the same order at each render.
  const room = useDiningRoom()
  // Compared with false because settings are undefined until they have loaded. A plain test for a
  // falsy mode would show the notice for a moment at each first load. The takeaway and delivery
  // buttons below follow the same rule and stay visible until a setting says no.
  if (settings?.mode === false) {
    return (
      <OvPageScaffold title="Salle">
        <OvEmptyState
          pattern="diagonal"
          title="Le mode restaurant est désactivé"
          text="Activez-le dans Réglages → Restaurant."
          action={<OvButton label="Ouvrir les réglages" variant="secondary" action={() => go('/settings')} />}
        />
      </OvPageScaffold>
    )
  }
  // The room inside OvLoaded is the loaded data and hides the outer room, which is the query.
  return (
    <OvPageScaffold
      title="Salle"
      actions={
        <>
          {settings?.takeaway !== false && (
            <HeaderActionButton icon={ShoppingBag} label="À emporter" action={() => startCounterOrder('takeaway')} />
          )}
          {settings?.delivery !== false && (
            <HeaderActionButton icon={Bike} label="Livraison" action={() => startCounterOrder('delivery')} />
          )}
          {permissions.allows('restaurant.manage') && (
            <OvIconButton
              icon={Settings}
              label="Gérer les salles et tables"
              action={() => openPage('/tables/manage')}
            />
          )}
        </>
      }
    >
      <OvLoaded query={room} failure="Impossible de charger la salle">
        {room => <Room room={room} />}
      </OvLoaded>
    </OvPageScaffold>
  )
}

function Room({ room: { areas, tables, counterOrders } }: { room: DiningRoom }) {
  // An id and not the area itself, so that a renamed or reloaded area stays chosen. Undefined
  // stands for all areas.
  const [chosenId, choose] = useState<number>()
  const hasChoice = areas.length > 1
  // Looked up again at each render. If the chosen area has been deleted, or only one area is left,
  // this falls back to undefined and all tables show; otherwise the list could stay filtered with
  // no chip to undo it.
  const chosen = hasChoice ? areas.find(({ id }) => id === chosenId) : undefined
  // Tables without an area match no chosen one, so they appear only when nothing is filtered.
  const shown = chosen ? tables.filter(({ area }) => area?.id === chosen.id) : tables
  return (
    <div className="@container h-full overflow-y-auto">
      <div className="flex min-h-full flex-col gap-3 p-3 pb-6 @min-[900px]:h-full @min-[900px]:pb-0">
        <RoomFigures tables={tables} counterOrders={counterOrders} />
        <div className="flex shrink-0 flex-wrap items-center gap-2">
          {hasChoice && (
            <>
              <OvFilterChip label="Toutes" hue="teal" selected={!chosen} action={() => choose(undefined)} />
              {areas.map(({ id, name }) => (
                <OvFilterChip key={id} label={name} hue="teal" selected={id === chosen?.id} action={() => choose(id)} />
              ))}
            </>
          )}
          {Object.values(tableStates).map(({ label, tone }) => (
            <OvChip key={label} label={label} tone={tone} />
          ))}
        </div>
        <div className="flex min-h-0 flex-1 flex-col gap-3 @min-[900px]:flex-row">
          <div className="min-w-0 flex-1 @min-[900px]:overflow-y-auto @min-[900px]:pb-6">
            <DiningTablesGrid tables={shown} />
          </div>
          {counterOrders.length > 0 && (
            <div className="shrink-0 @min-[900px]:w-80 @min-[900px]:overflow-y-auto @min-[900px]:pb-6">
              <TakeawayOrdersPanel orders={counterOrders} />
            </div>
          )}
        </div>
      </div>
    </div>
  )
}

function DiningTablesGrid({ tables }: { tables: DiningTableStatus[] }) {
  // Reached for a room without tables and also for a chosen area that has none.
  if (tables.length === 0) {
    return (
      <OvEmptyState pattern="centre" title="Aucune table" text="Ajoutez-en avec la roue crantée en haut à droite." />
    )
  }
  // The key handler sits on the grid and gets the key presses that bubble up from the tiles, so a
  // tile needs none of its own.
  return (
    <div
      role="toolbar"
      aria-label="Tables"
      onKeyDown={moveWithArrows}
      className="grid grid-cols-[repeat(auto-fill,minmax(150px,1fr))] gap-3"
    >
      {tables.map(status => (
        <DiningTableTile key={status.table.id} status={status} />
      ))}
    </div>
  )
}

/** Of the whole room, whatever part of it is shown. */
function RoomFigures({ tables, counterOrders }: Pick<DiningRoom, 'tables' | 'counterOrders'>) {
  // A free table gives an empty array, which flatMap drops. Three tables with one order between
  // them leave one entry, shown as "1/3 tables occupées".
  const orders = tables.flatMap(({ order }) => order ?? [])
  // Guests at tables only; counter orders add nothing here, though they do count in the amount
  // below.
  const covers = orders.reduce((sum, order) => sum + order.covers, 0)
  // Table orders of 2000 and 1500 with a counter order of 800 make 4300, still a bare number until
  // formatMoney writes it.
  const amount = [...orders, ...counterOrders].reduce((sum, { total }) => sum + total, 0)
  // The texts serve as React keys too. Their wording keeps them apart even when the numbers are
  // equal, and a figure added here has to differ in the same way.
  const figures = [
    `${orders.length}/${tables.length} tables occupées`,
    `${covers} couvert${plural(covers)}`,
    `${formatMoney(amount)} en cours`,
  ]
  return (
    <div className="flex shrink-0 flex-wrap gap-2">
      {figures.map(text => (
        <span
          key={text}
          className="rounded-full border border-card bg-surface px-3.5 py-1.5 body-13 font-semibold text-strong tabular-nums"
        >
          {text}
        </span>
      ))}
    </div>
  )
}
