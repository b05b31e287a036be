import clsx from 'clsx'
import { type ComponentProps, useId } from 'react'
import { FieldFrame, type FieldFrameProps, fieldControlClass, fieldMessageProps } from './FieldFrame'

type Props = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'placeholder' | keyof FieldFrameProps> &
  FieldFrameProps & {
    value: string
    onChange: (value: string) => void
    /** Shown while the field is empty. */
    hint?: string
  }

/** A field of one line. With a unit its text stands at the right, as amounts do. */
export function OvTextField({
  value,
  onChange,
  hint,
  label,
  icon,
  unit,
  trailing,
  help,
  error,
  disabled,
  className,
  ...rest
}: Props) {
  const id = useId()
  const controlId = rest.id ?? id
  const frame = { label, icon, unit, trailing, help, error, disabled, className }
  return (
    <FieldFrame {...frame} controlId={controlId} filled={value !== ''}>
      <input
        type="text"
        autoComplete="off"
        spellCheck={false}
        {...rest}
        {...fieldMessageProps(controlId, frame)}
        id={controlId}
        value={value}
        placeholder={hint}
        disabled={disabled}
        onChange={event => onChange(event.target.value)}
        className={clsx(fieldControlClass(frame), unit && 'text-right tabular-nums')}
      />
    </FieldFrame>
  )
}
