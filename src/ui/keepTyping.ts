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

/**
 * What is typed from now on is meant for a field that is still on its way: the function gives it, and the focus back.
 * A dialog that comes between takes the keys, and makes what was typed before it worthless.
 */
export function keepTyping(): () => string {
  const before = document.activeElement
  const field = hiddenField()
  field.focus({ preventScroll: true })

  return () => {
    const { value } = field
    if (document.activeElement === field) {
      if (before instanceof HTMLElement && before !== document.body) before.focus({ preventScroll: true })
      else field.blur()
    }
    return value
  }
}
