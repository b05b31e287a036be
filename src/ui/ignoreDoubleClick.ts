const doubleClickTime = 400

/**
 * The second press of a double click isn't meant for what the first one has just opened. An effect of pages and dialogs:
 *
 *     useEffect(ignoreDoubleClick, [])
 */
export function ignoreDoubleClick(): () => void {
  const openedAt = performance.now()
  const ignore = (event: MouseEvent) => {
    if (event.detail < 2 || event.timeStamp > openedAt + doubleClickTime) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  window.addEventListener('click', ignore, { capture: true })
  return () => window.removeEventListener('click', ignore, { capture: true })
}
