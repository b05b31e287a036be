import clsx from 'clsx'
import { type ComponentProps, useId } from 'react'
import { FieldFrame, type FieldFrameProps, fieldControlClass, fieldMessageProps } from './FieldFrame'

type Props = Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'placeholder' | keyof FieldFrameProps> &
  Omit<FieldFrameProps, 'unit' | 'trailing'> & {
    value: string
    onChange: (value: string) => void
    hint?: string
  }

/** A field of several lines, that grows with its text. */
export function OvTextArea({ value, onChange, hint, label, icon, help, error, disabled, className, ...rest }: Props) {
  const id = useId()
  const controlId = rest.id ?? id
  const frame = { label, icon, help, error, disabled, className }
  return (
    <FieldFrame {...frame} controlId={controlId} filled={value !== ''} multiline>
      <textarea
        rows={2}
        autoComplete="off"
        spellCheck={false}
        {...rest}
        {...fieldMessageProps(controlId, frame)}
        id={controlId}
        value={value}
        placeholder={hint}
        disabled={disabled}
        onChange={event => onChange(event.target.value)}
        className={clsx(
          fieldControlClass(frame),
          'field-sizing-content max-h-50 resize-none py-[11px] leading-[1.35] touch:py-3.5',
        )}
      />
    </FieldFrame>
  )
}
