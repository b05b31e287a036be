import { type UIEvent, useLayoutEffect, useRef } from 'react'

let scrollTop = 0

/**
 * Each page draws the menu anew: it stands where it was left, so that the entry under the finger stays the same one.
 * It moves only to show the entry of the page.
 */
export function useMenuScroll() {
  const ref = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const menu = ref.current as HTMLDivElement
    menu.scrollTop = scrollTop
    menu.querySelector('[aria-current=page]')?.scrollIntoView({ block: 'nearest' })
  }, [])
  const onScroll = (event: UIEvent) => {
    scrollTop = event.currentTarget.scrollTop
  }
  return { ref, onScroll }
}
