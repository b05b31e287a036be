import { type ReactNode, useRef } from 'react'
import { useKeysOnTop } from './useKeysOnTop'

/**
 * Fields one under the other. Enter goes on to the next one that is typed in, and from the last submits; Ctrl+Enter
 * submits from anywhere.
 */
export function Form({ submit, children }: { submit: () => void; children: ReactNode }) {
  const place = useRef<HTMLFormElement>(null)
  useKeysOnTop(place, ({ key, ctrlKey, target }) => {
    const isInField = target instanceof HTMLInputElement && place.current?.contains(target)
    if (key !== 'Enter' || !(isInField || ctrlKey)) return false
    const next = ctrlKey ? undefined : fieldAfter(target as HTMLInputElement)
    if (next) next.focus()
    else submit()
    return true
  })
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
