import { type RefObject, useRef } from 'react'
import { useKeysOnTop } from './useKeysOnTop'

/** No finger goes from key to key in so many milliseconds for a whole code; every scanner does. */
const longestPause = 80
const shortestCode = 6

/**
 * Hears a hand scanner wherever the focus is, unless a dialog lies over `place`: it types a code very fast and ends
 * with Enter. The handler also gets what a focused field held before the code was typed into it.
 */
export function useHandScanner(
  place: RefObject<HTMLElement | null>,
  onCode: (code: string, textBefore?: string) => void,
): void {
  const typed = useRef<{ code: string; textBefore?: string; lastKeyAt: number }>({ code: '', lastKeyAt: 0 }).current
  useKeysOnTop(place, ({ key, timeStamp, target }) => {
    if (timeStamp - typed.lastKeyAt > longestPause) {
      typed.code = ''
      typed.textBefore = target instanceof HTMLInputElement ? target.value : undefined
    }
    typed.lastKeyAt = timeStamp
    if (key.length === 1) typed.code += key
    if (key !== 'Enter' || typed.code.length < shortestCode) return false
    onCode(typed.code, typed.textBefore)
    typed.code = ''
    return true
  })
}
