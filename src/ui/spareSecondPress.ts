import { isForRowBefore } from './rowsInSight'

export const doubleClickTime = 400
/** So long nobody has seen yet, let alone means, what came to the place of what they have just pressed. */
export const timeToLook = 1000
const fingerWidth = 24

interface Press {
  event: MouseEvent
  control: Element
  /** Something was typed since. */
  isOver?: boolean
}

let last: Press | undefined

/**
 * A press means what the person saw there. Pressed twice in haste, a button would record the same again, and what the
 * first press has brought under the finger, be it a dialog, another page or the next row, would take the second.
 * Buttons that are pressed in quick turn, such as "+", carry `data-repeats`.
 */
export function spareSecondPress(event: MouseEvent): void {
  const control = controlOf(event.target)
  const isForOther = isForControlBefore(event) || isForRowBefore(event)
  const isSpared = isForOther || isRepeated(event, control)
  if (!isForOther) last = { event, control }
  if (!isSpared) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** For what acts before the click: whether the press was for a control that has just gone from there. */
export function isForControlBefore(event: MouseEvent): boolean {
  // A key presses at no place.
  const isElsewhere = event.type === 'click' && event.detail === 0
  if (!last || last.isOver || isElsewhere || controlOf(event.target) === last.control) return false
  const { clientX, clientY, timeStamp } = last.event
  const isSamePlace = Math.hypot(event.clientX - clientX, event.clientY - clientY) < fingerWidth
  return (
    isSamePlace &&
    event.timeStamp - timeStamp <= (isNextToTakeOut(event) || isField(event) ? doubleClickTime : timeToLook) &&
    controlOf(document.elementFromPoint(clientX, clientY) ?? document.body) !== last.control
  )
}

/** A second press takes the cursor out of no field that the first has opened: whoever types next means that field. */
export function keepFieldFocused(event: MouseEvent): void {
  if (isForControlBefore(event)) event.preventDefault()
}

export const lastPress = () => last?.event

/** Whoever types in between looks at the page again, and means what they press next. */
export function forgetPressed({ isTrusted }: Event): void {
  if (last && isTrusted) last.isOver = true
}

/** A label presses its control. */
function controlOf(target: EventTarget | null): Element {
  const place = target as Element
  return place.closest('button') ?? place.closest('label')?.control ?? place
}

/** What has `aria-pressed` is a choice, which a second press takes back. */
const isRepeated = ({ timeStamp }: MouseEvent, control: Element) =>
  control === last?.control &&
  !last.isOver &&
  timeStamp - last.event.timeStamp <= doubleClickTime &&
  control.matches('button:not([data-repeats], [aria-pressed])')

/** A press there does nothing but lead what is typed next to it. */
const isField = ({ target }: MouseEvent) =>
  controlOf(target).matches('textarea, input:not([type=checkbox], [type=radio])')

/** One thing after the other is taken out of a list, and can be put back. */
const isNextToTakeOut = (event: MouseEvent) =>
  controlOf(event.target).matches('[data-undoable]') && last?.control.matches('[data-undoable]')
