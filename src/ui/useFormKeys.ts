import type { RefObject } from 'react'
import { useHandScanner } from './useHandScanner'
import { useKeysOnTop } from './useKeysOnTop'

interface FormKeys {
  /** A hand scanner has read this, wherever the cursor was. */
  onBarcode: (code: string) => void
  submit: () => void
}

/** Enter goes on to the next field, and from the last one submits; with Ctrl it submits from anywhere. */
export function useFormKeys(place: RefObject<HTMLElement | null>, { onBarcode, submit }: FormKeys): void {
  // Before the next handler, which would take the Enter after a code for one of the user.
  useHandScanner(place, (code, textBefore) => {
    if (!/^\d{8,14}$/.test(code)) return
    const field = document.activeElement
    if (field instanceof HTMLInputElement && textBefore !== undefined) retype(field, textBefore)
    if (field instanceof HTMLTextAreaElement) retype(field, field.value.replace(code, ''))
    onBarcode(code)
  })
  useKeysOnTop(place, event => {
    const { key, ctrlKey, target, defaultPrevented } = event
    if (key !== 'Enter' || defaultPrevented) return false
    const inputs = [...(place.current?.querySelectorAll('input') ?? [])]
    const fields = inputs.filter(({ readOnly, tabIndex }) => !readOnly && tabIndex >= 0)
    const index = fields.indexOf(target as HTMLInputElement)
    if (index < 0 && !ctrlKey) return false
    const next = fields[index + 1]
    if (next && !ctrlKey) next.focus()
    else submit()
    return true
  })
}

/** As if the user had put the text back. */
function retype(field: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  field.setRangeText(text, 0, field.value.length, 'end')
  field.dispatchEvent(new Event('input', { bubbles: true }))
}
