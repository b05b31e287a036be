import clsx from 'clsx'
import type { ComponentProps } from 'react'
import { ChoiceLabel } from './ChoiceLabel'

type Props = Omit<ComponentProps<'input'>, 'checked' | 'onChange' | 'type' | 'ref'> & {
  checked: boolean
  onChange: (checked: boolean) => void
  /** Stands after the box; without one, give an `aria-label`. */
  label?: string
  /** Only some of what the box stands for is ticked. */
  partial?: boolean
  error?: boolean
}

/** A choice that waits for a confirming button; one that acts at once is an `OvSwitch`. */
export function OvCheckbox({ checked, onChange, label, partial = false, error, className, ...rest }: Props) {
  const showPartial = (box: HTMLInputElement | null) => {
    if (box) box.indeterminate = partial
  }
  return (
    <ChoiceLabel label={label} disabled={rest.disabled} className={className}>
      <input
        {...rest}
        ref={showPartial}
        type="checkbox"
        checked={checked}
        onChange={event => onChange(event.target.checked)}
        className={clsx(
          'relative m-[3px] size-4.5 shrink-0 appearance-none rounded-[6px] border-2 ring-press enabled:active:ring-8',
          'focus-visible:ring-8 focus-visible:outline-offset-2',
          'before:absolute before:inset-0 before:bg-white',
          partial
            ? 'before:[clip-path:inset(45%_20%)]'
            : 'before:[clip-path:polygon(14%_48%,24%_38%,41%_55%,77%_20%,87%_30%,41%_76%)]',
          checked || partial
            ? 'border-transparent bg-brand bg-clip-border disabled:bg-control before:-inset-0.5'
            : clsx(
                'bg-field before:hidden disabled:border-control disabled:bg-fill',
                error ? 'border-error' : 'border-control-hovered enabled:hover:border-brand',
              ),
        )}
      />
    </ChoiceLabel>
  )
}
