/**
 * For what appears when a field is left: by a press, it comes once that has ended. Before, it would push away what is
 * being pressed.
 */
export function afterPress(action: () => void): void {
  if (!document.querySelector(':active')) return action()
  addEventListener('mouseup', () => setTimeout(action), { once: true })
}
