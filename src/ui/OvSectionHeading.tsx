import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { OvIconBadge } from './OvIconBadge'
import type { OvHue } from './tokens'

interface OvSectionHeadingProps {
  icon: LucideIcon
  hue: OvHue
  title: string
  subtitle?: string
  /**
   * Stands at the right end, such as an `OvCountBadge` or an `OvSegmentedControl`; below, where it would break the words
   * of the title.
   */
  trailing?: ReactNode
  large?: boolean
}

/** The head of an `OvSectionCard`; the content follows after a gap of 14 (`gap-3.5`). */
export function OvSectionHeading({ icon, hue, title, subtitle, trailing, large }: OvSectionHeadingProps) {
  return (
    <div className="flex flex-wrap items-center gap-3">
      <OvIconBadge icon={icon} hue={hue} size={large ? 36 : 32} />
      <div className="min-w-0 grow basis-[min-content]">
        <h2 className={large ? 'display-18' : 'display-15 font-bold'}>{title}</h2>
        {subtitle && <p className={large ? 'body-13 text-secondary' : 'body-12 text-muted'}>{subtitle}</p>}
      </div>
      {trailing}
    </div>
  )
}
