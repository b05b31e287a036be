import type { LucideIcon } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { Icon } from './Icon'
import { OvDot } from './OvDot'
import { OvSpinner } from './OvSpinner'
import { type OvTone, toneBackgroundColor, toneColorPair } from './tokens'
import './tooltip'

type Props = Omit<ComponentProps<'button'>, 'children'> & {
  tone: OvTone
  /** The state in a word or two. */
  label?: string
  tooltip: string
  /** Something is going on: it turns, and can't be pressed. */
  busy: boolean
  action: () => void
  /** Says whose state it is. */
  icon?: LucideIcon
  /** In place of the dot. */
  mark?: ReactNode
  /** An `OvCountBadge`. */
  count?: ReactNode
}

/** A state, and what a press can do about it. */
export function OvStatusPill({ tone, label, tooltip, busy, action, icon, mark, count, ...rest }: Props) {
  const ink = toneColorPair(tone)
  return (
    <button
      type="button"
      aria-label={label ? undefined : tooltip}
      {...rest}
      data-tooltip={tooltip}
      disabled={busy}
      onClick={action}
      className="inline-flex min-h-8 min-w-8 shrink-9999 items-center justify-center gap-2 rounded-full px-3 body-12 font-semibold whitespace-nowrap max-[1000px]:max-w-36 touch:min-h-11 touch:min-w-11"
      style={{ background: toneBackgroundColor(tone), color: ink }}
    >
      {icon && <Icon icon={icon} size={15} />}
      {busy ? <OvSpinner size={12} /> : (mark ?? <OvDot color={ink} size={8} pulse={tone === 'ok'} />)}
      {/* Without room for its first letters it goes, and its distance from the dot with it. */}
      {label && <span className="-ml-2 max-w-[clamp(0px,(100%-60px)*999,100%)] truncate indent-2">{label}</span>}
      {count}
    </button>
  )
}
