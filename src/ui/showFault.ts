/** Whether a field says that something is wrong with it. The first such field then has the cursor. */
export function showFault(place: HTMLElement | null): boolean {
  const field = place?.querySelector<HTMLElement>('[aria-invalid]')
  field?.focus()
  return Boolean(field)
}
