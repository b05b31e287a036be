import { flushSync } from 'react-dom'

/** Whether a field holds a day or an amount that can't be read, which would pass for none. It then has the cursor, and says so. */
export function showUnread(place: HTMLElement | null): boolean {
  const unread = place?.querySelector<HTMLElement>('[data-unread]')
  // Once it is left, such a field says itself what it waits for.
  flushSync(() => unread?.blur())
  unread?.focus()
  return Boolean(unread)
}
