import clsx from 'clsx'
import { ChevronRight, type LucideIcon } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { Icon } from './Icon'

type Props = Omit<ComponentProps<'button'>, 'title' | 'children'> & {
  /** An `OvIconBadge` or an `OvAvatar`. */
  leading?: ReactNode
  title: string
  /** One text of two lines at most, or several of one line each. */
  detail?: string | string[]
  /** Amounts and states, at the right, one under the other. */
  trailing?: ReactNode
  action: () => void
  /** What a press does, where it is more than opening. */
  mark?: LucideIcon
  /** Stands alone as a card instead of among the rows of one. */
  card?: boolean
}

/** One thing of a list; a press opens it. */
export function OvListRow({
  leading,
  title,
  detail,
  trailing,
  mark = ChevronRight,
  action,
  card,
  className,
  ...rest
}: Props) {
  const details = [detail].flat().filter(Boolean)
  return (
    <button
      type="button"
      data-row=""
      {...rest}
      onClick={action}
      className={clsx(
        'flex min-h-16 w-full items-center gap-3 border-card px-4 py-2.5 text-left [contain-intrinsic-height:auto_64px] [content-visibility:auto] hover:bg-surface-hovered',
        card ? 'rounded-card border bg-surface' : 'not-first:border-t',
        className,
      )}
    >
      {leading}
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 body-14.5 font-semibold text-strong">{title}</span>
        {details.map((text, index) => (
          <span
            key={index}
            className={clsx(
              'body-12.5 whitespace-pre-wrap text-muted tabular-nums',
              details.length > 1 ? 'line-clamp-1' : 'line-clamp-2',
            )}
          >
            {text}
          </span>
        ))}
      </span>
      <span className="flex shrink-0 flex-col items-end gap-1">{trailing}</span>
      <Icon icon={mark} className="text-muted" />
    </button>
  )
}
