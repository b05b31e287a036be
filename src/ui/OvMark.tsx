/*
 * Draws a small decorative grid of nine rounded squares, hidden from assistive technology. A
 * pattern names a look for each cell, and the look supplies the classes that colour it.
 */
import clsx from 'clsx'

type OvOlvex = 'full' | 'light' | 'soft' | 'outline'

const looks: Record<OvOlvex, string> = {
  full: 'bg-brand',
  light: 'bg-[#8fe3bf]',
  soft: 'bg-brand-tint',
  outline: 'border-[1.5px] border-control',
}

/**
 * Cells run row by row in three columns: in `diagonal`, indexes 0, 4 and 8 are full. `satisfies`
 * checks the looks yet keeps the literal keys for `OvMarkPattern`.
 */
const patterns = {
  /** An empty list. */
  corner: ['full', 'light', 'soft', 'light', 'soft', 'soft', 'soft', 'soft', 'outline'],
  /** Nothing found, a load failure, a finished check. */
  centre: ['soft', 'outline', 'soft', 'outline', 'full', 'outline', 'soft', 'outline', 'soft'],
  /** Something must be done elsewhere first. */
  diagonal: ['full', 'soft', 'soft', 'soft', 'full', 'soft', 'soft', 'soft', 'full'],
} satisfies Record<string, OvOlvex[]>

export type OvMarkPattern = keyof typeof patterns

export function OvMark({ pattern }: { pattern: OvMarkPattern }) {
  return (
    <div aria-hidden className="grid grid-cols-[repeat(3,14px)] gap-1">
      {patterns[pattern].map((cell, index) => (
        <div key={index} className={clsx('size-3.5 rounded-[3.92px]', looks[cell])} />
      ))}
    </div>
  )
}
