let field: HTMLInputElement | undefined

/** Stays in the page, which would otherwise be laid out anew each time that it comes and goes. */
function hiddenField(): HTMLInputElement {
  if (field) return field
  field = document.createElement('input')
  field.className = 'sr-only'
  field.inputMode = 'none'
  field.ariaHidden = 'true'
  field.tabIndex = -1
  field.onblur = () => {
    hiddenField().value = ''
  }
  document.body.append(field)
  return field
}

/** What is being typed ahead, last of all. */
let typing: { before: Element | null; text?: string } | undefined

/**
 * What is typed from now on is meant for a field that is still on its way: the function gives it, and the focus back.
 * Several may be on their way, each with what was typed before the next one was asked for. A dialog that comes between
 * takes the keys, and makes what was typed before it worthless.
 */
export function keepTyping(): () => string {
  const field = hiddenField()
  const isTyping = document.activeElement === field
  if (typing) typing.text ??= field.value
  const own: typeof typing = { before: isTyping && typing ? typing.before : document.activeElement }
  typing = own
  field.value = ''
  field.focus({ preventScroll: true })

  return () => {
    const text = own.text ?? field.value
    if (own !== typing) return text
    typing = undefined
    if (document.activeElement === field) {
      field.blur()
      if (own.before instanceof HTMLElement) own.before.focus({ preventScroll: true })
    }
    return text
  }
}
