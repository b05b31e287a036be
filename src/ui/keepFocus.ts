import { openModals } from './useModal'

/**
 * What has the focus may go: with its row, with a sale that is done, with a dialog whose opener is gone too. The browser
 * then leaves the keyboard nowhere. It goes on in the row that comes into the place, else in the page or the dialog.
 */
export function keepFocus({ target, relatedTarget }: FocusEvent): void {
  if (relatedTarget || !(target instanceof HTMLElement)) return
  if (target.matches(':disabled')) return returnOnceEnabled(target)
  const { left } = target.getBoundingClientRect()
  const rows = likeRows(target)
  // It is still there, and what comes next, such as another dialog, may take the focus itself.
  setTimeout(() => {
    if (document.activeElement !== document.body || target.checkVisibility()) return
    const next = rows.find(({ row, other }) => !row.isConnected && other.isConnected)?.other
    const place = (next && controlAt(left, next)) ?? shownLast()
    place?.focus({ preventScroll: true })
  })
}

/** A button may rest while its work runs. Whoever presses a key meanwhile has gone on elsewhere. */
function returnOnceEnabled(control: HTMLElement): void {
  const observer = new MutationObserver(() => {
    observer.disconnect()
    if (document.activeElement === document.body) control.focus({ preventScroll: true })
  })
  observer.observe(control, { attributeFilter: ['disabled'] })
  window.addEventListener('keydown', () => observer.disconnect(), { capture: true, once: true })
}

/** Each element around the control, with what stands beside it and looks like it: the next one before the previous. */
function likeRows(control: HTMLElement) {
  const pairs: { row: Element; other: Element }[] = []
  for (let row = control.parentElement; row; row = row.parentElement) {
    for (const other of [row.nextElementSibling, row.previousElementSibling]) {
      if (other?.tagName === row.tagName && other.className === row.className) pairs.push({ row, other })
    }
  }
  return pairs
}

function controlAt(left: number, row: Element): HTMLElement | undefined {
  const distance = (control: Element) => Math.abs(control.getBoundingClientRect().left - left)
  const controls = [...row.querySelectorAll<HTMLElement>('button:enabled')]
  return controls.sort((one, other) => distance(one) - distance(other))[0]
}

const shownLast = () =>
  openModals.getState().at(-1)?.querySelector<HTMLElement>('[role=dialog]') ??
  [...document.querySelectorAll('main')].find(page => page.checkVisibility())
