/*
 * Draws a toggle in pill form that keeps no state: the owner passes `selected` and changes it
 * through `action`. The accent colours travel from `accentColors` through two CSS variables on the
 * button to the classes of the selected look. The icon badge receives the same hue and tone, so
 * both stay in one colour.
 */
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ComponentProps, CSSProperties } from 'react'
import { OvCountBadge } from './OvCountBadge'
import { OvIconBadge } from './OvIconBadge'
import { accentColors, type OvHue, type OvTone } from './tokens'

type Props = Omit<ComponentProps<'button'>, 'children' | 'disabled'> & {
  label: string
  /** Without an action the chip is disabled. */
  action?: () => void
  /**
   * Announced through `aria-pressed` and shown by a heavier label, a solid icon badge and a change
   * of colours.
   */
  selected: boolean
  hue?: OvHue
  /** Its colours replace those of the hue. */
  tone?: OvTone
  icon?: LucideIcon
  /**
   * Compared with undefined, not tested for truth, so a count of 0 still gets its badge. The right
   * padding shrinks to make room for it.
   */
  count?: number
  /** There may be more than are counted. */
  atLeast?: boolean
  /** Selected, it is filled with the shop's green. */
  strong?: boolean
}

export function OvFilterChip({
  label,
  action,
  selected,
  hue = 'officine',
  tone,
  icon,
  count,
  atLeast,
  strong,
  className,
  style,
  ...rest
}: Props) {
  // Passed on as `--ink` and `--tint` because an inline style can't depend on a state: the classes
  // apply them only while the chip is selected, enabled and not `strong`.
  const { ink, tint } = accentColors(hue, tone)
  return (
    <button
      type="button"
      {...rest}
      aria-pressed={selected}
      disabled={!action}
      onClick={action}
      className={clsx(
        'inline-flex h-9 max-w-full min-w-9 shrink-0 items-center justify-center gap-2 rounded-full border text-[13px] whitespace-nowrap tabular-nums',
        'touch:h-11 touch:min-w-11 touch:text-[14px] disabled:border-transparent disabled:bg-fill disabled:text-disabled',
        icon ? 'pl-[5px] touch:pl-1.5' : 'pl-3.5 touch:pl-4.5',
        count === undefined ? 'pr-3.5 touch:pr-4.5' : 'pr-1.5 touch:pr-2',
        selected ? 'font-semibold' : 'font-medium',
        selected && strong && 'enabled:border-brand enabled:bg-brand enabled:text-white focus-visible:outline-offset-2',
        selected && !strong && 'enabled:border-(--ink) enabled:bg-(--tint) enabled:text-(--ink)',
        !selected &&
          'border-control bg-surface text-secondary enabled:hover:border-control-hovered enabled:hover:text-strong',
        className,
      )}
      style={{ '--ink': ink, '--tint': tint, ...style } as CSSProperties}
    >
      {icon && (
        <OvIconBadge
          icon={icon}
          hue={hue}
          tone={tone}
          circle
          solid={selected}
          className="text-[26px] touch:text-[32px]"
        />
      )}
      <span className="min-w-0 truncate">{label}</span>
      {count !== undefined && <OvCountBadge count={count} tone="neutral" compact atLeast={atLeast} />}
    </button>
  )
}
