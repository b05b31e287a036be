/*
 * Draws a group of native radio inputs with their own styling, one for each option. The parent
 * owns the choice: a press only reports the option's value, and the dot moves once `selected`
 * comes back changed.
 */
import clsx from 'clsx'
import { type ComponentProps, useId } from 'react'
import { ChoiceLabel } from './ChoiceLabel'

type Props<T> = Omit<ComponentProps<'div'>, 'onChange' | 'children'> & {
  /**
   * Values are compared with `===`, so an object must be the same instance as `selected`. Their
   * string forms serve as React keys and must differ: 1 and '1' would clash.
   */
  options: { value: T; label: string; disabled?: boolean }[]
  selected: T
  onChange: (value: T) => void
  /** Accessible name of the group. */
  label: string
}

/** One choice of several, all of them in view. */
export function OvRadioGroup<T>({ options, selected, onChange, label, className, ...rest }: Props<T>) {
  // The shared name makes the browser treat the inputs as one group; being unique to this
  // instance, it keeps two groups on a page apart.
  const name = useId()
  return (
    <div
      {...rest}
      role="radiogroup"
      aria-label={label}
      className={clsx('flex min-w-0 flex-wrap gap-x-4.5 gap-y-1', className)}
    >
      {options.map(option => (
        <ChoiceLabel key={String(option.value)} label={option.label} disabled={option.disabled}>
          <input
            type="radio"
            name={name}
            checked={option.value === selected}
            disabled={option.disabled}
            onChange={() => onChange(option.value)}
            className={clsx(
              'm-0.5 size-5 shrink-0 appearance-none rounded-full border-2 border-control-hovered ring-press enabled:active:ring-8',
              'before:m-[3px] before:hidden before:size-2.5 before:rounded-full before:bg-current checked:border-brand checked:text-brand checked:before:block',
              'focus-visible:ring-8 focus-visible:outline-offset-2 disabled:border-control disabled:text-control',
            )}
          />
        </ChoiceLabel>
      ))}
    </div>
  )
}
