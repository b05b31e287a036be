/*
 * Shows one cash movement as a row: an arrow for its direction, the category with the reason, the
 * moment with the reference, and the signed amount. Empty parts are filtered out before joining,
 * so no separator is left dangling.
 */
import { ArrowDownLeft, ArrowUpRight } from 'lucide-react'
import { formatMoment, formatMoney } from '../../common/format'
import type { CashMovement } from '../../data/db/tables'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { toneColorPair } from '../../ui/tokens'
import { movementCategory } from '../CashMovementCategory'

export function MovementRow({ movement }: { movement: CashMovement }) {
  const { type, reason, reference, createdAt, amount } = movement
  // The direction rests on type alone: whatever isn't 'in' gets the outgoing arrow, the 'err' tone
  // and the minus. The sign is written in front of the amount and not read from it.
  const isIn = type === 'in'
  const tone = isIn ? 'ok' : 'err'
  return (
    <div className="flex items-center gap-3 border-card py-2 not-first:border-t">
      <OvIconBadge icon={isIn ? ArrowDownLeft : ArrowUpRight} hue="indigo" tone={tone} size={34} />
      <div className="min-w-0 flex-1">
        <div className="wrap-anywhere">{[movementCategory(movement).label, reason].filter(Boolean).join(' · ')}</div>
        <div className="truncate body-12.5 whitespace-pre text-muted tabular-nums">
          {[formatMoment(createdAt), reference].filter(Boolean).join('  ·  ')}
        </div>
      </div>
      <span className="shrink-0 font-bold tabular-nums" style={{ color: toneColorPair(tone) }}>
        {isIn ? '+' : '−'} {formatMoney(amount)}
      </span>
    </div>
  )
}
