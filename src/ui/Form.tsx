import { type ReactNode, useRef } from 'react'
import { useKeysOnTop } from './useKeysOnTop'

interface FormProps {
  submit: () => void
  /** For Ctrl+Enter, where the last field leads elsewhere: to the search for another line. */
  finish?: () => void
  children: ReactNode
}

/**
 * Fields one under the other. Enter goes on to the next one that is typed in, and from the last submits; Ctrl+Enter
 * submits from anywhere.
 */
export function Form({ submit, finish = submit, children }: FormProps) {
  const place = useRef<HTMLFormElement>(null)
  useKeysOnTop(place, ({ key, ctrlKey, target }) => {
    const field = target instanceof HTMLInputElement && place.current?.contains(target) ? target : undefined
    if (key !== 'Enter' || !(field || ctrlKey)) return false
    if (ctrlKey || !field) finish()
    else goOn(field)
    return true
  })
  function goOn(field: HTMLInputElement) {
    const next = fieldAfter(field)
    if (next) next.focus()
    else submit()
  }
  return (
    <form ref={place} noValidate className="flex flex-col gap-4">
      {children}
    </form>
  )
}

const typedIn = 'input:not([type=checkbox], [type=radio], [type=range], [readonly], :disabled, [tabindex="-1"])'

function fieldAfter(control: HTMLInputElement): HTMLInputElement | undefined {
  const fields = [...(control.form?.querySelectorAll<HTMLInputElement>(typedIn) ?? [])]
  return fields.find(field => control.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_FOLLOWING)
}
