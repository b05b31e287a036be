import { useEffect, useRef } from 'react'
import { moveWithArrows } from '../../ui/moveWithArrows'

/** For the element that holds the menu's entries: arrows go through them, and it moves only to show that of the page. */
export function useMenuPages(location: string) {
  const ref = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page, another entry
  useEffect(() => {
    const frame = requestAnimationFrame(() =>
      ref.current?.querySelector('[aria-current=page]')?.scrollIntoView({ block: 'nearest' }),
    )
    return () => cancelAnimationFrame(frame)
  }, [location])
  return { ref, role: 'toolbar', 'aria-label': 'Pages', onKeyDown: moveWithArrows }
}
