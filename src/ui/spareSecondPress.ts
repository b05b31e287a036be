export const doubleClickTime = 400
const fingerWidth = 24

let last: { event: MouseEvent; target?: Element } | undefined

/**
 * A hasty person presses twice. The second press does nothing: neither on the same button, which would record the same
 * again, nor on what the first has brought under the finger, be it a dialog, another page or the next row.
 * Buttons that are pressed in quick turn, such as "+", carry `data-repeats`.
 */
export function spareSecondPress(event: MouseEvent): void {
  const before = last
  const pressed = event.target as Element
  const target = pressed.closest('button') ?? pressed
  last = { event, target }
  if (!before || event.timeStamp - before.event.timeStamp > doubleClickTime) return
  if (target === before.target ? !isDeed(target) : !isSamePress(event, before.event)) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** A second press takes the cursor out of no field that the first has opened: whoever types next means that field. */
export function keepFieldFocused(event: MouseEvent): void {
  if (isSecondPress(event) && !last?.target?.contains(event.target as Element)) event.preventDefault()
}

/** For keys that act before the click: whether this press was for a button that they have just taken the place of. */
export function isSecondPress(event: MouseEvent): boolean {
  if (!last || last.target?.matches('[data-repeats]')) return false
  return event.timeStamp - last.event.timeStamp <= doubleClickTime && isSamePlace(event, last.event)
}

export const lastPress = () => last?.event

/** Whoever does something else in between means the same button again. */
export function forgetPressed(): void {
  if (last) last = { event: last.event }
}

/** What has `aria-pressed` is a choice, which a second press takes back. */
const isDeed = (target: Element) => target.matches('button:not([data-repeats], [aria-pressed])')

/** The system counts the presses of a mouse; those of a finger, not on every tablet. */
function isSamePress(event: MouseEvent, before: MouseEvent): boolean {
  if ((event as PointerEvent).pointerType !== 'touch') return event.detail > 1
  const isHandedOn = (before.target as Element).closest('label')?.control === event.target
  return !isHandedOn && isSamePlace(event, before)
}

const isSamePlace = (one: MouseEvent, other: MouseEvent) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < fingerWidth
