/** The field that has the cursor, and the text that typing replaces. */
let held: { field: HTMLInputElement; text: string; isTyped: boolean; isPressed?: boolean } | undefined

/**
 * In a field that says `data-replaced`, what is typed takes the place of what stood there: also when the field is
 * pressed once more before that, or is given another text.
 */
export function replaceWhatStood(): void {
  window.addEventListener('focusin', ({ target }) => {
    held = undefined
    if (isReplaced(target)) hold(target)
  })
  window.addEventListener('input', noteTyping, { capture: true })
  window.addEventListener('click', notePress)
  window.addEventListener('keydown', holdAgain, { capture: true })
}

const isReplaced = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches('[data-replaced]')

function hold(field: HTMLInputElement): void {
  held = { field, text: field.value, isTyped: false }
  field.select()
}

/** A scanned code is taken out again: then nothing has been typed. */
function noteTyping(): void {
  if (held) held.isTyped = held.field.value !== held.text
}

/** The browser moves the cursor only after this event, and a key may come first. */
function notePress({ target }: Event): void {
  if (held?.field !== target) return
  held.isPressed = true
  setTimeout(holdAgain)
}

/** Whoever has typed or selected a part of the text means that part. */
function holdAgain(): void {
  if (!held || held.isTyped) return
  const { field, text, isPressed } = held
  held.isPressed = false
  if (field.value !== text || (isPressed && field.selectionStart === field.selectionEnd)) hold(field)
}
