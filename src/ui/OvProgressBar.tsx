/*
 * Draws a thin bar whose filled part is as wide as the share of work done, or a pulsing full bar
 * when no share is given.
 */
import clsx from 'clsx'
import { type OvTone, toneSolidColor } from './tokens'

type Props = {
  /** From 0 to 1; without it the work has no known end. */
  value?: number
  /** Accessible name. */
  label: string
  tone?: OvTone
  className?: string
}

/**
 * A value of 0.256 is announced as 26 and drawn 25.6% wide. Without a tone the inline background
 * is undefined, so `bg-progress` shows.
 */
export function OvProgressBar({ value, label, tone, className }: Props) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={value === undefined ? undefined : Math.round(value * 100)}
      className={clsx('h-1 overflow-hidden rounded-full bg-fill', className)}
    >
      <div
        className={clsx('h-full origin-left rounded-full bg-progress', value === undefined && 'animate-pulse')}
        style={{
          width: value === undefined ? '100%' : `${value * 100}%`,
          background: tone && toneSolidColor(tone),
        }}
      />
    </div>
  )
}
