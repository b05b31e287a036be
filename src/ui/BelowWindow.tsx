import { type ReactNode, useDeferredValue } from 'react'

/** What lies below the window's edge when a page opens: it is drawn once the user sees the rest. */
export function BelowWindow({ children }: { children: ReactNode }) {
  return useDeferredValue(true, false) && children
}
