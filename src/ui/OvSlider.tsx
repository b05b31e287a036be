/*
 * Draws a native range input whose filled track and value bubble both follow one number, the
 * custom property `--part`. The wrapper sets it at each drawing, and the track's gradient and the
 * bubble's position read it by inheritance. The value belongs to the caller: a drag only reports
 * through `onChange`, and the slider stays where it was unless the new value comes back in.
 */
import clsx from 'clsx'
import type { ComponentProps, CSSProperties } from 'react'

type Props = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> & {
  value: number
  onChange: (value: number) => void
  min: number
  max: number
  /**
   * Not taken out by name below: it reaches the input with the rest of the props.
   */
  step: number
  /** Accessible name. */
  label: string
  /** The value as the user reads it, shown over the thumb while it is held. */
  valueLabel: string
}

export function OvSlider({ value, onChange, min, max, label, valueLabel, className, ...rest }: Props) {
  // Held within 0 and 1, so that a value out of range can't push the bubble past the ends: from 0
  // to 200, 50 gives 0.25 and 250 gives 1. `max` has to lie above `min`.
  const part = Math.min(1, Math.max(0, (value - min) / (max - min)))
  return (
    <span className={clsx('relative flex min-w-0', className)} style={{ '--part': part } as CSSProperties}>
      <input
        {...rest}
        type="range"
        min={min}
        max={max}
        value={value}
        aria-label={label}
        aria-valuetext={valueLabel}
        onChange={event => onChange(event.target.valueAsNumber)}
        className="peer h-button w-full touch-none appearance-none bg-transparent outline-none track:h-1 track:rounded-full track:bg-[linear-gradient(to_right,var(--brand)_calc(var(--part)*100%),var(--fill)_0)] thumb:-mt-2 thumb:size-5 thumb:appearance-none thumb:border-0 thumb:rounded-full thumb:bg-brand thumb:ring-press active:thumb:ring-8 focus-visible:thumb:outline-2 focus-visible:thumb:outline-offset-2 focus-visible:thumb:outline-focus"
      />
      <span
        aria-hidden
        className="pointer-events-none absolute bottom-full left-[calc(10px+var(--part)*(100%-20px))] hidden -translate-x-1/2 rounded-[9px] bg-strong px-2.5 py-1 text-[12px] font-semibold whitespace-nowrap text-(--tooltip-text) tabular-nums peer-focus-visible:block peer-active:block"
      >
        {valueLabel}
      </span>
    </span>
  )
}
