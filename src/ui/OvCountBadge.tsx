/*
 * Shows a formatted number in a pill that is round for short figures and widens with longer ones,
 * as its minimum width equals its height.
 */
import clsx from 'clsx'
import { formatCount } from '../common/format'
import { type OvTone, toneSolidColor } from './tokens'

type Props = {
  count: number
  tone: OvTone
  compact?: boolean
  /** There may be more. */
  atLeast?: boolean
  /** What is counted, for screen readers. */
  label?: string
}

/**
 * With a `label`, screen readers get it instead of the figure, which is then hidden from them; the
 * label has to carry the number if it matters.
 */
export function OvCountBadge({ count, tone, compact, atLeast, label }: Props) {
  return (
    <span
      className={clsx(
        'inline-flex shrink-0 items-center justify-center rounded-full leading-none font-bold tabular-nums',
        compact ? 'h-4.5 min-w-4.5 px-[5px] text-[11px]' : 'h-5.5 min-w-5.5 px-[7px] text-[12px]',
        tone === 'neutral' ? 'text-secondary' : 'text-white',
      )}
      style={{ background: toneSolidColor(tone) }}
    >
      <span aria-hidden={Boolean(label)}>
        {formatCount(count)}
        {atLeast && '+'}
      </span>
      {label && <span className="sr-only">{label}</span>}
    </span>
  )
}
