import type { ComponentProps } from 'react'
import { FieldFrame, type FieldFrameProps, useField } from './FieldFrame'

type Props = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'placeholder' | keyof FieldFrameProps> &
  FieldFrameProps & {
    value: string
    onChange: (value: string) => void
    /** Shown while the field is empty. */
    hint?: string
    /** Meant for codes: what a hand scanner types while the cursor is here stays, in place of the old text. */
    scannable?: boolean
  }

/** A field of one line. With a unit its text stands at the right, as amounts do. */
export function OvTextField({ value, onChange, hint, scannable, ...props }: Props) {
  const { frame, control } = useField(props)
  return (
    <FieldFrame {...frame} filled={value !== ''}>
      <input
        type="text"
        autoComplete="off"
        spellCheck={false}
        {...control}
        data-scannable={scannable}
        value={value}
        placeholder={hint}
        onChange={event => {
          keepCursor(event.target)
          onChange(event.target.value)
        }}
      />
    </FieldFrame>
  )
}

/** What a screen makes of an edit, such as capitals, leaves the cursor before the same text as it was. */
function keepCursor(field: HTMLInputElement) {
  const { value, selectionStart } = field
  if (selectionStart === null) return
  const textAfter = value.length - selectionStart
  queueMicrotask(() => {
    const isSelected = field.selectionStart !== field.selectionEnd
    if (field.value === value || isSelected) return
    const place = Math.max(0, field.value.length - textAfter)
    field.setSelectionRange(place, place)
  })
}
