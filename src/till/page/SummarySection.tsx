/*
 * Frames a group of lines as a card under a heading with an icon; the children share one inner
 * box, so the card's gap falls between heading and content alone.
 */
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'

interface SummarySectionProps {
  icon: LucideIcon
  title: string
  children: ReactNode
}

export function SummarySection({ icon, title, children }: SummarySectionProps) {
  return (
    <OvSectionCard spacing={16} className="flex flex-col gap-2">
      <OvSectionHeading icon={icon} hue="indigo" title={title} />
      <div>{children}</div>
    </OvSectionCard>
  )
}
