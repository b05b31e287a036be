import type { ReactNode } from 'react'

/** Round a form's bottom bar: in a low window it makes way for the field being typed in while the keyboard is open. */
export function OvHideOnKeyboard({ children }: { children: ReactNode }) {
  // A height of nearly 10,000 pixels without a keyboard, of nothing with one.
  return (
    <div className="short:max-h-[calc((1px-env(keyboard-inset-height,0px))*9999)] short:overflow-hidden">
      {children}
    </div>
  )
}
