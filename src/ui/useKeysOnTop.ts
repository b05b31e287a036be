import { type RefObject, useEffect, useEffectEvent } from 'react'

type Place = RefObject<HTMLElement | null>

/** Whether no dialog lies over `place`. */
export function isOnTop(place: Place): boolean {
  const dialogs = besidePage().flatMap(layer => [...layer.querySelectorAll('[role="dialog"]')])
  return dialogs.at(-1)?.contains(place.current) ?? true
}

/** Dialogs are drawn there: looking for them in the page itself, at every key, takes longer than what the key does. */
const besidePage = () => [...document.body.children].filter(({ id }) => id !== 'root')

/** Hears every key while no dialog lies over `place`. The handler tells whether the key was meant for it. */
export function useKeysOnTop(place: Place, handle: (event: KeyboardEvent) => boolean): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // One that has just closed a dialog isn't for what lay under it.
    if (!event.defaultPrevented && isOnTop(place) && handle(event)) event.preventDefault()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listener)
    return () => window.removeEventListener('keydown', listener)
  }, [])
}
