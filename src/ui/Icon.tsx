import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { iconPaths } from './iconPaths'

/** A Lucide icon, imported by its name where it is used. It says nothing to screen readers: its control is named. */
export const Icon = memo(function Icon({
  icon,
  size = 18,
  className,
}: {
  icon: LucideIcon
  size?: number | string
  className?: string
}) {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width={size} height={size} className={clsx('icon', className)}>
      {drawing(icon)}
    </svg>
  )
})

const drawings = new Map<LucideIcon, ReactNode>()

function drawing(icon: LucideIcon): ReactNode {
  const known = drawings.get(icon)
  if (known) return known
  const paths = iconPaths(icon).map(path => <path key={path.d} {...path} />)
  drawings.set(icon, paths)
  return paths
}
