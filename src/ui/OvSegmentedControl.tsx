/*
 * Draws a row of joined buttons of which the selected one is raised. The outer component compares
 * each value with `selected` and wraps the callback, so that the inner button deals only with a
 * flag and an action. The choice itself lives with the parent.
 */
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Icon } from './Icon'

type OvSegment<T> = { value: T; label: string; icon?: LucideIcon; disabled?: boolean }

type Props<T> = Omit<ComponentProps<'fieldset'>, 'onChange' | 'children'> & {
  /**
   * Values need distinct string forms, since these become the React keys, and are matched to
   * `selected` with `===`. If none matches, no segment appears pressed.
   */
  segments: OvSegment<T>[]
  selected: T
  /** Also called for the segment that is selected already. */
  onChange: (value: T) => void
  /** Accessible name of the group. */
  label: string
}

/** One choice among a few. */
export function OvSegmentedControl<T>({ segments, selected, onChange, label, className, ...rest }: Props<T>) {
  return (
    <fieldset
      {...rest}
      aria-label={label}
      className={clsx('inline-flex max-w-full min-w-0 gap-0.5 rounded-[12px] bg-fill p-[3px]', className)}
    >
      {segments.map(segment => (
        <Segment
          key={String(segment.value)}
          {...segment}
          selected={segment.value === selected}
          action={() => onChange(segment.value)}
        />
      ))}
    </fieldset>
  )
}

/**
 * The type of the value is of no interest here: `action` already carries it, which is why the
 * segment needs no type parameter.
 */
type SegmentProps = Omit<OvSegment<unknown>, 'value'> & { selected: boolean; action: () => void }

/**
 * The selected look is chosen before the disabled one, so a segment that is both keeps its raised
 * look but can't be pressed.
 */
function Segment({ label, icon, disabled, selected, action }: SegmentProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      onClick={action}
      className={clsx(
        'flex h-8.5 min-w-10 items-center justify-center gap-1.5 rounded-[9px] border px-3 text-[13px] whitespace-nowrap',
        'touch:h-11 touch:px-4 touch:text-[14px] max-[420px]:touch:px-2.5',
        selected
          ? 'border-control-hovered bg-segment font-semibold text-strong shadow-raised'
          : 'border-transparent font-medium text-secondary enabled:hover:text-strong disabled:text-disabled',
      )}
    >
      {icon && <Icon icon={icon} size={16} />}
      <span className="min-w-0 truncate">{label}</span>
    </button>
  )
}
