/** The field that has the cursor, and the text that typing replaces. */
let held: { field: HTMLInputElement; text: string; isTyped: boolean } | undefined

/**
 * In a field that says `data-replaced`, what is typed takes the place of what stood there: also when the field is
 * pressed once more before that, or is given another text.
 */
export function replaceWhatStood(): void {
  window.addEventListener('focusin', ({ target }) => {
    held = undefined
    if (isReplaced(target)) hold(target)
  })
  window.addEventListener(
    'input',
    () => {
      // A scanned code is taken out again.
      if (held) held.isTyped = held.field.value !== held.text
    },
    { capture: true },
  )
  window.addEventListener(
    'keydown',
    () => {
      holdPressed()
      if (held && !held.isTyped && held.field.value !== held.text) hold(held.field)
    },
    { capture: true },
  )
  window.addEventListener('click', ({ target }) => {
    pressed = target
    // The browser moves the cursor only after this event.
    setTimeout(holdPressed)
  })
}

/** What was pressed last, until that has been dealt with: on a busy machine the next key comes first. */
let pressed: EventTarget | null = null

/** Whoever has typed or selected a part of it means that part. */
function holdPressed(): void {
  const isMeant = held?.isTyped || held?.field.selectionStart !== held?.field.selectionEnd
  if (held && held.field === pressed && !isMeant) hold(held.field)
  pressed = null
}

const isReplaced = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches('[data-replaced]')

function hold(field: HTMLInputElement): void {
  held = { field, text: field.value, isTyped: false }
  field.select()
}
