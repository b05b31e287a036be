/** Under the fields of a dialog: why it could not be submitted. */
export function FormError({ text }: { text?: string }) {
  if (!text) return null
  return (
    <p ref={showWhole} role="alert" className="mt-3 body-13 text-error-text select-text">
      {text}
    </p>
  )
}

/** The on-screen keyboard leaves little room: the text may stand below it. */
const showWhole = (message: HTMLElement | null) => message?.scrollIntoView({ block: 'nearest' })
