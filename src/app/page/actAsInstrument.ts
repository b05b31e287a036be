/** What a browser does to a web page, and a till can't have. */
export function actAsInstrument(): void {
  document.addEventListener('contextmenu', keepBrowserMenuAway)
  window.addEventListener('keydown', takeEnterOnce, { capture: true })
  window.addEventListener('click', spareNextRow, { capture: true })
  const { virtualKeyboard } = navigator as { virtualKeyboard?: EventTarget }
  virtualKeyboard?.addEventListener('geometrychange', bringFieldIntoView)
}

/** A finger that rests on a label or a picture opens nothing; text that can be selected keeps its menu. */
function keepBrowserMenuAway(event: Event): void {
  if (getComputedStyle(event.target as Element).userSelect !== 'text') event.preventDefault()
}

/** Held down, Enter would also press the button of the dialog that it has just opened. */
function takeEnterOnce(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || !event.repeat || event.target instanceof HTMLTextAreaElement) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

let pressed: Element | null = null

/** When a press takes a row out of its list, the next one comes under the finger: a double click isn't meant for it. */
function spareNextRow(event: MouseEvent): void {
  if (event.detail < 2 || !pressed || pressed.isConnected) {
    pressed = (event.target as Element).closest('button')
    return
  }
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** The keyboard of the tablet lies over the page, which makes way for it. */
function bringFieldIntoView(): void {
  document.activeElement?.scrollIntoView({ block: 'nearest' })
}
