/*
 * Shows one figure of the register as a card with icon, label, amount and caption. It holds no
 * state and takes the amount as given.
 */
import type { LucideIcon } from 'lucide-react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvScaleToFit } from '../../ui/OvScaleToFit'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { paletteColor, toneColor } from '../../ui/tokens'

interface RegisterFigureTileProps {
  icon: LucideIcon
  label: string
  amount: number
  /** What the amount is. */
  caption: string
  /**
   * Marks the leading figure: tinted background, solid badge, coloured amount in size 30 instead
   * of 24. Left out, the tile keeps the plain look.
   */
  emphasised?: boolean
}

/**
 * OvScaleToFit wraps the amount alone, since a long figure can't be cut without becoming wrong,
 * whereas the label is clamped to two lines.
 */
export function RegisterFigureTile({ icon, label, amount, caption, emphasised }: RegisterFigureTileProps) {
  return (
    <OvSectionCard spacing={0} className="overflow-hidden">
      <div
        className="flex h-full flex-col gap-2 p-4"
        style={emphasised ? { background: toneColor('indigo') } : undefined}
      >
        <div className="flex items-center gap-2.5">
          <OvIconBadge icon={icon} hue="indigo" size={34} solid={emphasised} />
          <span className="line-clamp-2 font-bold">{label}</span>
        </div>
        <OvScaleToFit>
          <OvMoneyText
            amount={amount}
            size={emphasised ? 30 : 24}
            color={emphasised ? paletteColor('indigo') : undefined}
          />
        </OvScaleToFit>
        <span className="body-13 text-muted">{caption}</span>
      </div>
    </OvSectionCard>
  )
}
