/** The keyboard of the tablet lies over the page, which then scrolls to the field being typed in. */
export function keepFieldInView(): void {
  const { virtualKeyboard } = navigator as { virtualKeyboard?: EventTarget }
  virtualKeyboard?.addEventListener('geometrychange', () => {
    document.activeElement?.scrollIntoView({ block: 'nearest' })
  })
}
