import { useEffect, useRef, useState } from 'react'

const fadingTime = 280

/**
 * Lets a message leave by itself after its time, which begins anew when the pointer or the focus has rested on it.
 * It fades out first, and is removed then.
 */
export function useDeparture(seconds: number, remove: () => void) {
  const [held, hold] = useState(false)
  const [leaving, setLeaving] = useState(false)
  const latestRemove = useRef(remove)
  useEffect(() => {
    latestRemove.current = remove
  })

  useEffect(() => {
    if (held && !leaving) return
    const timer = leaving
      ? setTimeout(() => latestRemove.current(), fadingTime)
      : setTimeout(() => setLeaving(true), seconds * 1000)
    return () => clearTimeout(timer)
  }, [held, leaving, seconds])

  return {
    leaving,
    leave: () => setLeaving(true),
    holders: {
      onPointerEnter: () => hold(true),
      onPointerLeave: () => hold(false),
      onFocus: () => hold(true),
      onBlur: () => hold(false),
    },
  }
}
