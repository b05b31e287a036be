/*
 * Measures the content against the space around it and sets a zoom of at most 1, again whenever
 * either changes size.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'

/** Keeps its content on one line and draws it smaller where the width is short. */
export function OvScaleToFit({ children }: { children: ReactNode }) {
  const space = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const { current: outer } = space
    const { current: inner } = content
    if (!outer || !inner) return
    const fit = () => {
      // Back to full size before measuring, or the last zoom could distort the result. A space of
      // 200 and content of 250 give 0.8.
      inner.style.zoom = '1'
      inner.style.zoom = String(Math.min(1, outer.clientWidth / inner.offsetWidth))
    }
    // Observing also reports the initial sizes, so the first fit needs no call of its own.
    const observer = new ResizeObserver(fit)
    observer.observe(outer)
    observer.observe(inner)
    return () => observer.disconnect()
  }, [])

  return (
    <div ref={space} className="min-w-0 overflow-hidden">
      <div ref={content} className="w-max whitespace-nowrap">
        {children}
      </div>
    </div>
  )
}
