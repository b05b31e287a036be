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
}

/** Frosted glass, for what floats over the page only: menu, top bar, cart, notifications. */
export function OvGlassCard({ children, strong, onDecor, spacing = 16, radius = 20, className }: OvGlassCardProps) {
  const ground = clsx('border border-(--glass-border)', strong ? 'bg-(--glass-strong)' : 'bg-(--glass)')
  const filter = strong ? '[backdrop-filter:var(--glass-filter-strong)]' : '[backdrop-filter:var(--glass-filter)]'
  return (
    <div
      className={clsx(
        strong ? 'shadow-strong' : 'shadow-raised',
        onDecor ? 'relative isolate border border-transparent' : [ground, filter],
        className,
      )}
      style={{ padding: spacing, borderRadius: radius }}
    >
      {onDecor && <FrostedDecor ground={ground} radius={radius} />}
      {children}
    </div>
  )
}

/**
 * Looks as a backdrop filter would, and is drawn once: the filter is reckoned anew for every frame in which anything
 * on the page moves, which a modest tablet can't do while a list scrolls.
 * Fixed to the window, as the decor is: no element around it may be transformed.
 */
function FrostedDecor({ ground, radius }: { ground: string; radius: number }) {
  return (
    <div aria-hidden className="absolute -inset-px -z-10" style={{ clipPath: `inset(0 round ${radius}px)` }}>
      <div className="fixed inset-0 in-data-[effects=reduced]:hidden contrast-more:hidden">
        <OvAmbientBackground blurred />
      </div>
      <div className={clsx('absolute inset-0', ground)} style={{ borderRadius: radius }} />
    </div>
  )
}
