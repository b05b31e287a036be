import { useSyncExternalStore } from 'react'

const halfMinute = 30_000

function everyHalfMinute(tick: () => void) {
  const clock = setInterval(tick, halfMinute)
  return () => clearInterval(clock)
}

/** What the present time makes of something; it moves on by itself. */
export const useClock = <Shown extends string | number>(read: () => Shown) =>
  useSyncExternalStore(everyHalfMinute, read)
