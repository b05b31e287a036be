import clsx from 'clsx'
import type { ReactNode } from 'react'
import { OvAmbientBackground } from './OvAmbientBackground'

interface OvGlassCardProps {
  children: ReactNode
  strong?: boolean
  /** Nothing but the decor of the page ever lies behind it. */
  onDecor?: boolean
  spacing?: number
  radius?: number
  /** Layout of the content, such as `flex flex-col gap-3`. */
  className?: string
  'data-testid'?: string
}

/** Frosted glass, for what floats over the page only: menu, top bar, cart, notifications. */
export function OvGlassCard({
  children,
  strong,
  onDecor,
  spacing = 16,
  radius = 20,
  className,
  ...rest
}: OvGlassCardProps) {
  return (
    <div
      className={clsx(
        'border border-(--glass-border)',
        onDecor
          ? 'relative isolate shadow-raised'
          : strong
            ? 'bg-(--glass-strong) shadow-strong [backdrop-filter:var(--glass-filter-strong)]'
            : 'bg-(--glass) shadow-raised [backdrop-filter:var(--glass-filter)]',
        className,
      )}
      style={{ padding: spacing, borderRadius: radius }}
      {...rest}
    >
      {onDecor && <FrostedDecor radius={radius - 1} />}
      {children}
    </div>
  )
}

/**
 * Looks as a backdrop filter would, and is drawn once: the filter is reckoned anew for every frame in which anything
 * on the page moves, which a modest tablet can't do while a list scrolls.
 */
function FrostedDecor({ radius }: { radius: number }) {
  return (
    <div aria-hidden className="absolute inset-0 -z-10" style={{ clipPath: `inset(0 round ${radius}px)` }}>
      <div className="fixed inset-0 in-data-[effects=reduced]:hidden contrast-more:hidden">
        <OvAmbientBackground blurred />
      </div>
      <div className="absolute inset-0 bg-(--glass)" />
    </div>
  )
}
