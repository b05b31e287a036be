import type { LucideIcon } from 'lucide-react'
import { memo } from 'react'

/** A Lucide icon, imported by its name where it is used. It says nothing to screen readers: its control is named. */
export const Icon = memo(function Icon({
  icon: Glyph,
  size = 18,
  className,
}: {
  icon: LucideIcon
  size?: number | string
  className?: string
}) {
  return <Glyph size={size} className={className} style={{ flexShrink: 0 }} aria-hidden />
})
