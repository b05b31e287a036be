import { useLayoutEffect, useRef } from 'react'

/** The menu moves only to show the entry of the page. */
export function useMenuScroll(location: string) {
  const menu = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page, another entry
  useLayoutEffect(() => {
    menu.current?.querySelector('[aria-current=page]')?.scrollIntoView({ block: 'nearest' })
  }, [location])
  return menu
}
