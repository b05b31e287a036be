import clsx from 'clsx'
import type { ComponentProps } from 'react'

type Props = Omit<ComponentProps<'button'>, 'disabled'> & {
  /** Left out where choosing one goes on at once. */
  selected?: boolean
  /** Stands out without being chosen, as the usual one does. */
  marked?: boolean
  /** Without an action it can't be chosen. */
  action?: () => void
}

/** One of several things to choose from, as wide as its place: icon, text and figures stand in a row. */
export function OvOptionCard({ selected, marked = selected, action, className, ...rest }: Props) {
  return (
    <button
      type="button"
      data-row=""
      {...rest}
      aria-pressed={selected}
      disabled={!action}
      onClick={action}
      className={clsx(
        'flex min-h-14 w-full items-center gap-3 rounded-[16px] border px-3 py-2 text-left touch:min-h-16',
        marked ? 'border-brand bg-brand-tint' : 'border-control bg-surface enabled:hover:bg-surface-hovered',
        className,
      )}
    />
  )
}
