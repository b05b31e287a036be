import { forgetPressed, keepFieldFocused, spareSecondPress } from './spareSecondPress'
import { hearHandScanner } from './useHandScanner'

/** What a browser does to a web page, and a till can't have; and what it has to hear wherever the cursor is. */
export function actAsInstrument(): void {
  document.addEventListener('contextmenu', keepBrowserMenuAway)
  window.addEventListener('keydown', takeEnterOnce, { capture: true })
  window.addEventListener('keydown', hearHandScanner, { capture: true })
  window.addEventListener('mousedown', keepFieldFocused, { capture: true })
  window.addEventListener('click', spareSecondPress, { capture: true })
  for (const type of ['keydown', 'input', 'popstate']) window.addEventListener(type, forgetPressed, { capture: true })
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

/** The keyboard of the tablet lies over the page, which makes way for it. */
function bringFieldIntoView(): void {
  document.activeElement?.scrollIntoView({ block: 'nearest' })
}
