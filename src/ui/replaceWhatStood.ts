/** The field that has the cursor, the text that typing replaces, and what has been typed. */
let held: { field: HTMLInputElement; text: string; typed?: string; presses: number } | undefined

/**
 * In a field that says `data-replaced`, what is typed takes the place of what stood there: also when the field is
 * pressed once more before that, or is given another text.
 */
export function replaceWhatStood(): void {
  window.addEventListener('focusin', ({ target }) => {
    held = undefined
    if (isReplaced(target)) hold(target)
  })
  // Once the page has made of it what it shows.
  window.addEventListener('input', noteTyping)
  window.addEventListener('click', ({ target, detail }) => notePress(target, detail))
  // What it has handed over is done with: the next figure is another one.
  window.addEventListener('keydown', ({ target, key }) => key === 'Enter' && notePress(target, 1))
  window.addEventListener('keydown', holdAgain, { capture: true })
}

const isReplaced = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches('[data-replaced]')

function hold(field: HTMLInputElement): void {
  held = { field, text: field.value, presses: 0 }
  field.select()
}

/** A scanned code is taken out again: then nothing has been typed. */
function noteTyping(): void {
  if (held) held.typed = held.field.value === held.text ? undefined : held.field.value
}

/** The browser moves the cursor only after this event, and a key may come first. */
function notePress(target: EventTarget | null, presses: number): void {
  if (held?.field !== target) return
  held.presses = presses
  setTimeout(holdAgain)
}

/**
 * Whoever draws over a part of the text means that part, and whoever presses in a word that they have typed means its
 * letter. A number that is pressed is to be another: with the cursor in it, 20 would soon be 2025.
 */
function holdAgain(): void {
  if (!held) return
  const { field, text, typed, presses } = held
  held.presses = 0
  // Two presses in quick turn select the "250" of "1 250".
  const isDrawnOver = presses === 1 && field.selectionStart !== field.selectionEnd
  const isPressed = presses > 0 && !isDrawnOver && (typed === undefined || isNumber(field))
  if (isPressed || field.value !== (typed ?? text)) hold(field)
}

const isNumber = ({ inputMode }: HTMLInputElement) => inputMode === 'numeric' || inputMode === 'decimal'
