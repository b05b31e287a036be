/*
 * Draws an icon badge beside a small label and its value, with the tone colouring both badge and
 * value. A neutral tone sets no inline colour, since that would override the one from the value's
 * class.
 */
import type { LucideIcon } from 'lucide-react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { type OvTone, toneColorPair } from '../../ui/tokens'

/** A figure of the exchange with the server, in the colour of what it means. */
export function StatusTile({
  icon,
  label,
  value,
  tone,
}: {
  icon: LucideIcon
  label: string
  value: string
  tone: OvTone
}) {
  return (
    <div className="flex min-w-0 flex-1 items-center gap-2.5">
      <OvIconBadge icon={icon} hue="officine" tone={tone} size={32} />
      <div className="min-w-0">
        <div className="body-12 text-muted">{label}</div>
        <div
          className="font-semibold text-strong tabular-nums"
          style={tone === 'neutral' ? undefined : { color: toneColorPair(tone) }}
        >
          {value}
        </div>
      </div>
    </div>
  )
}
