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

/** The upper row of a French keyboard would give "&é…", and a held key the same digit again and again. */
function typeDigitByPlace(event: KeyboardEvent<HTMLInputElement>): void {
  const digit = pinDigit(event.nativeEvent)
  if (!digit || (digit === event.key && !event.repeat)) return
  event.preventDefault()
  if (event.repeat) return
  const field = event.currentTarget
  field.setRangeText(digit, field.selectionStart ?? 0, field.selectionEnd ?? 0, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}
