import clsx from 'clsx'
import type { ReactNode } from 'react'

interface OvSectionCardProps {
  children: ReactNode
  /** Inner spacing: 0 around lists. */
  spacing?: number
  radius?: number
  /** Layout of the content, such as `flex flex-col gap-3`. */
  className?: string
  'data-testid'?: string
}

/** The plain card that lists, tables and forms stand on. */
export function OvSectionCard({ children, spacing = 20, radius = 20, className, ...rest }: OvSectionCardProps) {
  return (
    <div
      className={clsx('border border-card bg-surface', className)}
      style={{ padding: spacing, borderRadius: radius }}
      {...rest}
    >
      {children}
    </div>
  )
}
