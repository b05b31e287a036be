/**
 * Opens the address in a window of its own; false when the browser didn't. To be called within the press of a button,
 * before anything is awaited: else the browser blocks it.
 */
export function openOutside(address: string): boolean {
  try {
    // With "noopener" there would be no telling whether it opened.
    const opened = window.open(address, '_blank')
    if (opened) opened.opener = null
    return opened !== null
  } catch {
    return false
  }
}
