import type { KeyboardEvent } from 'react'

/** For a field that stands in no form. The key goes no further: it would press what has the focus afterwards. */
export const onEnter = (action: () => void) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter') return
  event.preventDefault()
  action()
}
