import clsx from 'clsx'
import type { ReactNode } from 'react'

interface OvGlassCardProps {
  children: ReactNode
  strong?: boolean
  spacing?: number
  radius?: number
  /** Layout of the content, such as `flex flex-col gap-3`. */
  className?: string
  'data-testid'?: string
}

/** Frosted glass, for what floats over the page only: menu, top bar, cart, notifications. */
export function OvGlassCard({ children, strong, spacing = 16, radius = 20, className, ...rest }: OvGlassCardProps) {
  return (
    <div
      className={clsx(
        'border border-(--glass-border)',
        strong
          ? 'bg-(--glass-strong) shadow-strong [backdrop-filter:var(--glass-filter-strong)]'
          : 'bg-(--glass) shadow-raised [backdrop-filter:var(--glass-filter)]',
        className,
      )}
      style={{ padding: spacing, borderRadius: radius }}
      {...rest}
    >
      {children}
    </div>
  )
}
