import type { CSSProperties } from 'react'

const ringWidth = 6

/** A dot that draws the eye with three growing rings, then rests. */
export function OvPulseDot({ color, size }: { color: string; size: number }) {
  return (
    <span
      className="relative shrink-0 rounded-full after:absolute after:inset-0 after:animate-ring after:rounded-full after:bg-inherit motion-reduce:after:hidden"
      style={
        { width: size, height: size, background: color, '--ring-scale': 1 + (2 * ringWidth) / size } as CSSProperties
      }
    />
  )
}
