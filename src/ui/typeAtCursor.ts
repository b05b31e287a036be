/** As a key would: the text takes the place of what is selected. Without a text, a character is deleted. */
export function typeAtCursor(field: HTMLInputElement | HTMLTextAreaElement | null | undefined, text: string): void {
  if (!field) return
  const { selectionStart: start, selectionEnd: end } = field
  const from = text === '' && start === end ? Math.max(0, start! - 1) : start!
  field.setRangeText(text, from, end!, 'end')
  field.dispatchEvent(new Event('input', { bubbles: true }))
}
