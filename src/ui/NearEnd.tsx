import { useEffect, useEffectEvent, useRef } from 'react'

/** Tells once that the end of a list comes into sight, or soon will. */
export function NearEnd({ reached }: { reached: () => void }) {
  const mark = useRef<HTMLDivElement>(null)
  const tell = useEffectEvent(reached)
  useEffect(() => {
    const options = { scrollMargin: '200px 0px' }
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && tell(), options)
    observer.observe(mark.current as Element)
    return () => observer.disconnect()
  }, [])
  return <div ref={mark} />
}
