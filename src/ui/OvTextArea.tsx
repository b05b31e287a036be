import clsx from 'clsx'
import type { ComponentProps } from 'react'
import { FieldFrame, type FieldFrameProps, useField } from './FieldFrame'

type Props = Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'placeholder' | keyof FieldFrameProps> &
  Omit<FieldFrameProps, 'unit' | 'trailing'> & {
    value: string
    onChange: (value: string) => void
    /** Shown while the field is empty. */
    hint?: string
  }

/** A field of several lines, that grows with its text. */
export function OvTextArea({ value, onChange, hint, ...props }: Props) {
  const { frame, control } = useField(props)
  return (
    <FieldFrame {...frame} filled={value !== ''} multiline>
      <textarea
        rows={2}
        autoComplete="off"
        spellCheck={false}
        {...control}
        value={value}
        placeholder={hint}
        onChange={event => onChange(event.target.value)}
        className={clsx(
          control.className,
          'field-sizing-content max-h-50 resize-none py-[11px] leading-[1.35] touch:py-3.5',
        )}
      />
    </FieldFrame>
  )
}
