const doubleClickTime = 400
const fingerWidth = 24

let last: { target: Element; event: MouseEvent } | undefined

/**
 * A hasty person presses twice. The second press does nothing: neither on the same button, which would record the same
 * again, nor on what the first has brought under the finger, be it a dialog, another page or the next row.
 * Buttons that are pressed in quick turn, such as "+", carry `data-repeats`.
 */
export function spareSecondPress(event: MouseEvent): void {
  const target = (event.target as Element).closest('button') ?? (event.target as Element)
  const isQuick = last && event.timeStamp - last.event.timeStamp < doubleClickTime
  const isSecond = isQuick && (target === last?.target ? isDeed(target) : isSamePress(event, last!.event))
  last = { target, event }
  if (!isSecond) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Whoever has typed in between means the next press. */
export function forgetPress(): void {
  last = undefined
}

/** What has `aria-pressed` is a choice, which a second press takes back. */
const isDeed = (target: Element) => target.matches('button:not([data-repeats], [aria-pressed])')

/** The system counts the presses of a mouse; those of a finger, not on every tablet. */
function isSamePress(event: MouseEvent, before: MouseEvent): boolean {
  if ((event as PointerEvent).pointerType !== 'touch') return event.detail > 1
  return Math.hypot(event.clientX - before.clientX, event.clientY - before.clientY) < fingerWidth
}
