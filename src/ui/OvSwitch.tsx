import clsx from 'clsx'
import type { ComponentProps } from 'react'
import { ChoiceLabel } from './ChoiceLabel'

type Props = Omit<ComponentProps<'input'>, 'checked' | 'onChange' | 'type' | 'role'> & {
  checked: boolean
  onChange: (checked: boolean) => void
  /** Stands after the switch; without one, give an `aria-label`. */
  label?: string
}

/** A choice that acts at once; one that waits for a confirming button is an `OvCheckbox`. */
export function OvSwitch({ checked, onChange, label, className, ...rest }: Props) {
  return (
    <ChoiceLabel label={label} disabled={rest.disabled} className={className}>
      <input
        {...rest}
        type="checkbox"
        role="switch"
        checked={checked}
        aria-checked={checked}
        onChange={event => onChange(event.target.checked)}
        className={clsx(
          'relative h-8 w-13 shrink-0 appearance-none rounded-full outline-offset-2 disabled:bg-control',
          'before:absolute before:top-1/2 before:-translate-1/2 before:rounded-full before:bg-white before:transition-[left,width,height] before:duration-100 enabled:active:before:size-7 disabled:before:bg-surface-hovered',
          checked ? 'bg-brand before:left-9 before:size-6' : 'bg-control-hovered before:left-4 before:size-4',
        )}
      />
    </ChoiceLabel>
  )
}
