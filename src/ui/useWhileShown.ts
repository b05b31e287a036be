import { useEffect, useRef } from 'react'

/** For what is only tried out: its outcome is told as long as this is on the page, and puzzles nobody who has gone on. */
export function useWhileShown<Outcome>(tell: (outcome: Outcome) => void): (outcome: Outcome) => void {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return outcome => {
    if (isShown.current) tell(outcome)
  }
}
