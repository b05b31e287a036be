import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { OvIconBadge } from './OvIconBadge'
import { accentColors, type OvHue, type OvTone } from './tokens'

interface OvCalloutProps {
  icon: LucideIcon
  title: string
  text?: ReactNode
  hue?: OvHue
  tone?: OvTone
  /** Usually a small `OvButton`. */
  trailing?: ReactNode
  'data-testid'?: string
}

/** A notice that stands in the page: what is going on and, where there is one, the way out. */
export function OvCallout({ icon, title, text, hue = 'officine', tone, trailing, ...rest }: OvCalloutProps) {
  return (
    <div
      className="flex w-full items-center gap-3 rounded-2xl p-2.5 pl-3"
      style={{ background: accentColors(hue, tone).tint }}
      {...rest}
    >
      <OvIconBadge icon={icon} hue={hue} tone={tone} size={34} solid />
      <div className="min-w-0 flex-1">
        <div className="body-13.5 font-semibold text-strong">{title}</div>
        {text && <div className="body-12.5 text-secondary">{text}</div>}
      </div>
      {trailing}
    </div>
  )
}
