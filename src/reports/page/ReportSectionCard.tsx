import type { ComponentProps, ReactNode } from 'react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'

type ReportSectionCardProps = ComponentProps<typeof OvSectionHeading> & { children: ReactNode }

/** One subject of the dashboard or of a report. */
export const ReportSectionCard = ({ children, ...heading }: ReportSectionCardProps) => (
  <OvSectionCard className="flex min-w-0 flex-col gap-3.5">
    <OvSectionHeading {...heading} />
    {children}
  </OvSectionCard>
)

/** Stands in a section that has nothing to list. */
export const ReportNotice = ({ text }: { text: string }) => (
  <p className="my-3 text-center body-13 text-muted">{text}</p>
)
