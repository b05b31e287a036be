/** Also when the field has the cursor already: what is typed next takes the place of what stands there. */
export function focusAnew(field: HTMLElement | null, options?: FocusOptions): void {
  field?.blur()
  field?.focus(options)
}
