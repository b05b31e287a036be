import { useEffect, useRef } from 'react'

/** Tells how something has ended as long as this is on the page: later it would only disturb whoever has gone on. */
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
