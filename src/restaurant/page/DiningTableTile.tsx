/*
 * Draws one table as a button that opens it, coloured by whether it is free, occupied or waiting
 * for its bill. stateOf derives that state from the order, and tableStates gives its label, tone
 * and icon, here and in the legend of the dining room. An occupied tile ends with OrderFigures, a
 * free one with a chip that names its state.
 */
import clsx from 'clsx'
import { Check, Clock, type LucideIcon, Receipt, Users, UtensilsCrossed } from 'lucide-react'
import type { DiningOrder } from '../../data/db/tables'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { type OvTone, toneBackgroundColor, toneColorPair } from '../../ui/tokens'
import type { DiningTableStatus } from '../DiningRoom'
import { openDiningTable } from './openDining'
import { useElapsed } from './useElapsed'

/**
 * Derived at each render and not stored. A new state needs an entry in tableStates, or the Record
 * type no longer compiles.
 */
type TableState = 'free' | 'occupied' | 'billRequested'

/**
 * The dining room's legend shows these values in the order written here and uses the labels as
 * keys, so they have to differ.
 */
export const tableStates: Record<TableState, { label: string; tone: OvTone; icon: LucideIcon }> = {
  free: { label: 'Libre', tone: 'neutral', icon: Check },
  occupied: { label: 'Occupée', tone: 'brand', icon: UtensilsCrossed },
  billRequested: { label: 'Addition demandée', tone: 'warn', icon: Receipt },
}

/**
 * The order is tested first, since billedAt can only be read when there is one. A billed order is
 * still an open one here: the table isn't free until its order is gone.
 */
const stateOf = ({ order }: DiningTableStatus): TableState =>
  !order ? 'free' : order.billedAt ? 'billRequested' : 'occupied'

export function DiningTableTile({ status }: { status: DiningTableStatus }) {
  const { table, area, order, waiterName } = status
  const { label, tone, icon } = tableStates[stateOf(status)]
  // Three guests at a table for four read "3/4". With no order, or an order whose covers are 0,
  // only the seats are shown.
  const seats = order && order.covers > 0 ? `${order.covers}/${table.seats}` : table.seats
  // Colours are set inline because they depend on the tone at run time; a free table takes the
  // plain surface instead of its neutral tone.
  return (
    <button
      type="button"
      aria-label={`Table ${table.name}, ${label}`}
      data-testid={`table-${table.id}`}
      onClick={() => openDiningTable(status)}
      className="flex h-39 flex-col rounded-card border p-3.5 text-left transition-colors duration-200 hover:border-control-hovered"
      style={
        order
          ? { background: toneBackgroundColor(tone), borderColor: toneColorPair(tone) }
          : { background: 'var(--surface)', borderColor: 'var(--control)' }
      }
    >
      <span className="flex w-full items-start justify-between gap-2">
        <span className={clsx('line-clamp-2 wrap-anywhere', table.name.length > 6 ? 'display-18' : 'display-24')}>
          {table.name}
        </span>
        <OvIconBadge icon={icon} hue="teal" tone={tone} size={32} solid={Boolean(order)} />
      </span>
      <span className="mt-1 flex w-full items-center gap-1.5 body-12.5 text-secondary tabular-nums">
        <Icon icon={Users} size={14} />
        <span className="min-w-0 truncate whitespace-pre">
          {seats}
          {area && `  ·  ${area.name}`}
        </span>
      </span>
      {order ? (
        <OrderFigures order={order} waiterName={waiterName} />
      ) : (
        <OvChip label={label} tone={tone} className="mt-auto self-start" />
      )}
    </button>
  )
}

/**
 * A component of its own so that useElapsed runs only for tables with an order; a hook can't be
 * called conditionally inside the tile.
 */
function OrderFigures({ order, waiterName }: { order: DiningOrder; waiterName?: string }) {
  const elapsed = useElapsed(order.openedAt)
  // Free can't occur here, as the tile renders this only with an order.
  const { tone } = tableStates[order.billedAt ? 'billRequested' : 'occupied']
  // Once the bill is asked for, "Addition" takes the place of the elapsed time. A missing waiter
  // is dropped together with the separator.
  return (
    <span className="mt-auto w-full">
      <OvMoneyText amount={order.total} size={16} />
      <span className="mt-1 flex items-center gap-1.5 body-12.5" style={{ color: toneColorPair(tone) }}>
        <Icon icon={order.billedAt ? Receipt : Clock} size={14} />
        <span className="min-w-0 truncate">
          {[order.billedAt ? 'Addition' : elapsed, waiterName].filter(Boolean).join(' · ')}
        </span>
      </span>
    </span>
  )
}
