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

/** A field of several lines, that grows with its text. With `rows` it is that high from the start. */
export function OvTextArea({ value, onChange, hint, rows, ...props }: Props) {
  const { frame, control } = useField(props)
  return (
    <FieldFrame {...frame} filled={value !== ''} multiline>
      <textarea
        autoComplete="off"
        spellCheck={false}
        style={rows ? { minHeight: `calc(${rows}lh + 28px)` } : undefined}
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
