/**
 * What is typed from now on is meant for a field that is still on its way: the function gives it, and the focus back.
 * A dialog that comes between takes the keys, and makes what was typed before it worthless.
 */
export function keepTyping(): () => string {
  const before = document.activeElement
  const field = document.createElement('input')
  field.className = 'sr-only'
  field.inputMode = 'none'
  field.ariaHidden = 'true'
  field.onblur = () => {
    field.value = ''
  }
  document.body.append(field)
  field.focus({ preventScroll: true })

  return () => {
    const { value } = field
    const hasFocus = document.activeElement === field
    field.remove()
    if (hasFocus && before instanceof HTMLElement) before.focus({ preventScroll: true })
    return value
  }
}
