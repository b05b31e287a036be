import type { KeyboardEvent, ReactNode } from 'react'

/** Fields one under the other: Enter goes on to the next, and from the last one submits. */
export function FieldSequence({ submit, children }: { submit: () => void; children: ReactNode }) {
  const goOn = (event: KeyboardEvent<HTMLElement>) => {
    const fields = [...event.currentTarget.querySelectorAll('input:not([type=checkbox])')] as HTMLInputElement[]
    const index = fields.indexOf(event.target as HTMLInputElement)
    if (event.key !== 'Enter' || index < 0) return
    event.preventDefault()
    const next = fields[index + 1]
    if (next) next.focus()
    else submit()
  }
  return (
    <form noValidate onKeyDown={goOn} className="flex flex-col gap-4">
      {children}
    </form>
  )
}
