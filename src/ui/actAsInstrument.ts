import { keepFocus } from './keepFocus'
import { lastDeed, noteDeed } from './lastDeed'
import { replaceWhatStood } from './replaceWhatStood'
import { watchRows } from './rowsInSight'
import { doubleClickTime, forgetPressed, keepFieldFocused, spareSecondPress, timeToLook } from './spareSecondPress'
import { hearHandScanner } from './useHandScanner'
import { keepFocusOnTop } from './useModal'

/** What a browser does to a web page, and a till can't have; and what it has to hear wherever the cursor is. */
export function actAsInstrument(): void {
  document.addEventListener('contextmenu', keepBrowserMenuAway)
  document.addEventListener('keypress', keepQuickSearchAway)
  window.addEventListener('keydown', takeEnterOnce, { capture: true })
  for (const type of ['keydown', 'mousedown', 'input']) window.addEventListener(type, noteDeed, { capture: true })
  // First: the scanner gives back what was selected.
  replaceWhatStood()
  window.addEventListener('keydown', hearHandScanner, { capture: true })
  // Whoever has a mouse in hand means by Enter no button that they haven't pressed.
  window.addEventListener('focusout', event => lastDeed() instanceof MouseEvent || keepFocus(event), { capture: true })
  window.addEventListener('focusin', keepFocusOnTop)
  window.addEventListener('mousedown', keepFieldFocused, { capture: true })
  window.addEventListener('mousedown', leaveCursor, { capture: true })
  window.addEventListener('click', spareSecondPress, { capture: true })
  watchRows()
  for (const type of ['keydown', 'input']) window.addEventListener(type, forgetPressed, { capture: true })
  const { virtualKeyboard } = navigator as { virtualKeyboard?: EventTarget }
  virtualKeyboard?.addEventListener('geometrychange', bringFieldIntoView)
}

/** A finger that rests on a label or a picture opens nothing; text that can be selected keeps its menu. */
function keepBrowserMenuAway(event: Event): void {
  if (getComputedStyle(event.target as Element).userSelect !== 'text') event.preventDefault()
}

/** Outside a field, Firefox opens its own search with these keys, and the rest of a scanned code would go there. */
function keepQuickSearchAway(event: KeyboardEvent): void {
  const isTyped = (event.target as Element).matches('input, textarea')
  if (!isTyped && (event.key === '/' || event.key === "'")) event.preventDefault()
}

/** Whoever chooses something beside the field of a dialog types on in it, and submits it with Enter. */
function leaveCursor(event: Event): void {
  const isTyping = document.activeElement?.matches('[role=dialog] :is(input, textarea)')
  const isChoice = (event.target as Element).closest('[role=dialog] :is([aria-pressed], [data-repeats])')
  if (isTyping && isChoice) event.preventDefault()
}

/**
 * Held down or pressed twice, Enter would also press what it has just opened, or what lay under the dialog it closed; and
 * so would one out of habit after a PIN, which its last figure has sent.
 */
function takeEnterOnce(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || event.target instanceof HTMLTextAreaElement) return
  const before = lastDeed()
  if (!event.repeat && !(before && hasJustEnded(before, event))) return
  // Nobody presses it out of habit more than once.
  if (isFigure(before)) noteDeed(event)
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Whether the Enter or the figure before has taken away what it was pressed on. */
function hasJustEnded(before: Event, now: KeyboardEvent): boolean {
  const time = isFigure(before) ? timeToLook : (before as KeyboardEvent).key === 'Enter' ? doubleClickTime : 0
  return !(before.target as Element).isConnected && now.timeStamp - before.timeStamp < time
}

const isFigure = (deed?: Event) => /^\d$/.test((deed as KeyboardEvent | undefined)?.key ?? '')

/** The keyboard of the tablet lies over the page, which makes way for it. */
function bringFieldIntoView(): void {
  document.activeElement?.scrollIntoView({ block: 'nearest' })
}
