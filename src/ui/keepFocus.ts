import { successorOf } from './successorOf'
import { openModals } from './useModal'

/**
 * What has the focus may go: with its row, with a sale that is done, with a dialog whose opener is gone too. The browser
 * then leaves the keyboard nowhere. It goes on in the row that comes into the place, else in the page or the dialog.
 */
export function keepFocus({ target, relatedTarget }: FocusEvent): void {
  if (relatedTarget || !(target instanceof HTMLElement)) return
  if (target.matches(':disabled')) return returnOnceEnabled(target)
  const successor = successorOf(target)
  // It is still there, and what comes next, such as another dialog, may take the focus itself, and may go as well.
  clearTimeout(search)
  search = setTimeout(() => {
    if (document.activeElement !== document.body || target.checkVisibility()) return
    const place = successor() ?? shownLast()
    place?.focus({ preventScroll: true })
  })
}

let search: ReturnType<typeof setTimeout> | undefined

/** A button may rest while its work runs. Whoever presses a key meanwhile has gone on elsewhere. */
function returnOnceEnabled(control: HTMLElement): void {
  const observer = new MutationObserver(() => {
    observer.disconnect()
    if (document.activeElement === document.body) control.focus({ preventScroll: true })
  })
  observer.observe(control, { attributeFilter: ['disabled'] })
  window.addEventListener('keydown', () => observer.disconnect(), { capture: true, once: true })
}

const shownLast = () =>
  openModals.getState().at(-1)?.querySelector<HTMLElement>('[role=dialog]') ??
  [...document.querySelectorAll('main')].find(page => page.checkVisibility())
