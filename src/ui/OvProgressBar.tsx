import clsx from 'clsx'

type Props = {
  /** From 0 to 1; without it the work has no known end. */
  value?: number
  /** Accessible name. */
  label: string
  className?: string
}

export function OvProgressBar({ value, label, className }: Props) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={value === undefined ? undefined : Math.round(value * 100)}
      className={clsx('h-1 overflow-hidden rounded-full bg-fill', className)}
    >
      <div
        className={clsx('h-full origin-left rounded-full bg-progress', value === undefined && 'animate-pulse')}
        style={{ width: value === undefined ? '100%' : `${value * 100}%` }}
      />
    </div>
  )
}
