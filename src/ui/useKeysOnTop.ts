import { type RefObject, useEffect, useEffectEvent } from 'react'

/** Hears every key while no dialog lies over `place`. The handler tells whether the key was meant for it. */
export function useKeysOnTop(place: RefObject<HTMLElement | null>, handle: (event: KeyboardEvent) => boolean): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const topDialog = [...document.querySelectorAll('[role="dialog"]')].at(-1)
    if (topDialog && !topDialog.contains(place.current)) return
    if (handle(event)) event.preventDefault()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listener)
    return () => window.removeEventListener('keydown', listener)
  }, [])
}
