/*
 * Shows the dashboard's alerts as a grid of cards, or a single reassuring message when there are
 * none. The level of an alert chooses its tone and icon, and a click on its card opens the route
 * it carries.
 */
import { ChevronRight, CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react'
import { Icon } from '../../ui/Icon'
import { go } from '../../ui/navigation'
import { OvCallout } from '../../ui/OvCallout'
import { OvIconBadge } from '../../ui/OvIconBadge'
import type { DashboardAlert } from '../DashboardAlert'

/**
 * Keyed by alert level: AlertCard spreads the entry into its badge, so a new level needs one here
 * too.
 */
const looks = {
  danger: { tone: 'err', icon: CircleAlert },
  warning: { tone: 'warn', icon: TriangleAlert },
  info: { tone: 'info', icon: Info },
} as const

/**
 * The kind serves as the React key, so a list should hold at most one alert of each kind.
 */
export function AlertsGrid({ alerts }: { alerts: DashboardAlert[] }) {
  if (alerts.length === 0) return <OvCallout tone="ok" icon={CircleCheck} title="Tout est en ordre : aucune alerte." />
  return (
    <div className="grid gap-3 @min-[600px]:grid-cols-2 @min-[1000px]:grid-cols-3">
      {alerts.map(alert => (
        <AlertCard key={alert.kind} {...alert} />
      ))}
    </div>
  )
}

/**
 * The detail may be missing; when present it is cut to one line, while the title may wrap.
 */
const AlertCard = ({ kind, level, title, detail, route }: DashboardAlert) => (
  <button
    type="button"
    data-testid={`alert-${kind}`}
    onClick={() => go(route)}
    className="flex min-h-17 min-w-0 items-center gap-3 rounded-card border border-card bg-surface p-3 text-left hover:bg-surface-hovered"
  >
    <OvIconBadge hue="slate" {...looks[level]} size={40} />
    <span className="min-w-0 flex-1">
      <span className="block body-13.5 font-semibold">{title}</span>
      {detail && <span className="block truncate body-12 text-muted">{detail}</span>}
    </span>
    <Icon icon={ChevronRight} className="text-muted" />
  </button>
)
