/*
 * Lays out one figure as a card: an icon badge, then the label with the value beneath it. A label
 * too long for the width is cut with an ellipsis, while the value goes whole to `OvScaleToFit`,
 * since a figure cut short would mislead.
 */
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { OvIconBadge } from './OvIconBadge'
import { OvScaleToFit } from './OvScaleToFit'
import { OvSectionCard } from './OvSectionCard'
import type { OvHue } from './tokens'

interface OvStatCardProps {
  icon: LucideIcon
  hue: OvHue
  label: string
  /** The figure, usually an `OvMoneyText`. */
  value: ReactNode
}

export function OvStatCard({ icon, hue, label, value }: OvStatCardProps) {
  return (
    <OvSectionCard spacing={16} className="flex w-full items-center gap-3">
      <OvIconBadge icon={icon} hue={hue} size={40} />
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <div className="truncate body-12.5 font-semibold text-secondary">{label}</div>
        <OvScaleToFit>{value}</OvScaleToFit>
      </div>
    </OvSectionCard>
  )
}
