import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import { Icon } from './Icon'
import { accentColors, type OvHue, type OvTone } from './tokens'

type Props = {
  icon: LucideIcon
  hue: OvHue
  /** Its colours replace those of the hue. */
  tone?: OvTone
  /** Without one it is as large as the text size of its place. */
  size?: number
  solid?: boolean
  circle?: boolean
  className?: string
}

export function OvIconBadge({ icon, hue, tone, size, solid, circle, className }: Props) {
  const { ink, tint, solid: solidColor } = accentColors(hue, tone)
  const look = solid
    ? {
        background: solidColor,
        color: '#ffffff',
        boxShadow: `0 6px 14px -6px color-mix(in srgb, ${solidColor} 45%, transparent)`,
      }
    : { background: tint, color: ink }
  return (
    <span
      className={clsx('inline-flex size-[1em] shrink-0 items-center justify-center', className)}
      style={{ fontSize: size, borderRadius: circle ? '50%' : '31%', ...look }}
    >
      <Icon icon={icon} size="0.56em" />
    </span>
  )
}
