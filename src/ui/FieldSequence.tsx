import type { KeyboardEvent, ReactNode } from 'react'

/** Fields one under the other: Enter goes on to the next, and from the last one submits. */
export function FieldSequence({ submit, children }: { submit: () => void; children: ReactNode }) {
  const goOn = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return
    event.preventDefault()
    const fields = [...event.currentTarget.querySelectorAll('input')]
    const next = fields[fields.indexOf(event.target) + 1]
    if (next) next.focus()
    else submit()
  }
  return (
    <form noValidate onKeyDown={goOn} className="flex flex-col gap-4">
      {children}
    </form>
  )
}
