import { useSyncExternalStore } from 'react'
import { formatElapsed } from '../formatElapsed'

const halfMinute = 30_000

function everyHalfMinute(tick: () => void) {
  const clock = setInterval(tick, halfMinute)
  return () => clearInterval(clock)
}

/** How long ago something began; it moves on by itself. */
export const useElapsed = (since: Date) => useSyncExternalStore(everyHalfMinute, () => formatElapsed(since))
