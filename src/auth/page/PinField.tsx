import { Key } from 'lucide-react'
import type { ComponentProps, KeyboardEvent } from 'react'
import { OvTextField } from '../../ui/OvTextField'
import { pinDigit, pinLength } from './pinDigit'

/** A PIN in a form: hidden, and digits only. */
export function PinField({ onChange, ...field }: ComponentProps<typeof OvTextField>) {
  return (
    <OvTextField
      icon={Key}
      {...field}
      type="password"
      inputMode="numeric"
      onKeyDown={typeDigitByPlace}
      onChange={text => onChange(text.replace(/\D/g, '').slice(0, pinLength))}
    />
  )
}

/** The upper row of a French keyboard gives "&é…" there: the digit is put in its place. */
function typeDigitByPlace(event: KeyboardEvent<HTMLInputElement>): void {
  const digit = pinDigit(event.nativeEvent)
  if (!digit || digit === event.key) return
  event.preventDefault()
  const field = event.currentTarget
  field.setRangeText(digit, field.selectionStart ?? 0, field.selectionEnd ?? 0, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}
