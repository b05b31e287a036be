import { type ReactNode, type UIEvent, useRef, useState } from 'react'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'

interface SwipedTabsProps {
  /** Accessible name of the choice. */
  label: string
  /** By their names. */
  tabs: Record<string, ReactNode>
}

/** Views side by side, each as large as the page: chosen above, or drawn in with a finger. */
export function SwipedTabs({ label, tabs }: SwipedTabsProps) {
  const [shown, setShown] = useState(0)
  /** The last one that has begun to come into view: what lies beyond isn't read yet. */
  const [reached, setReached] = useState(0)
  const row = useRef<HTMLDivElement>(null)
  const show = (place: number) => row.current!.scrollTo({ left: place * row.current!.clientWidth, behavior: 'smooth' })
  function followScroll({ currentTarget: { scrollLeft, clientWidth } }: UIEvent) {
    setShown(Math.round(scrollLeft / clientWidth))
    setReached(Math.max(reached, Math.ceil(scrollLeft / clientWidth)))
  }
  return (
    <div className="flex h-full flex-col">
      <div className="shrink-0 px-3 pt-3">
        <OvSegmentedControl
          label={label}
          segments={Object.keys(tabs).map((label, value) => ({ value, label }))}
          selected={shown}
          onChange={show}
        />
      </div>
      <div
        ref={row}
        onScroll={followScroll}
        className="flex min-h-0 flex-1 snap-x snap-mandatory overflow-x-auto overflow-y-hidden [scrollbar-width:none]"
      >
        {Object.entries(tabs).map(([label, tab], place) => (
          <section
            key={label}
            aria-label={label}
            inert={place !== shown}
            className="h-full w-full shrink-0 snap-start overflow-y-auto"
          >
            {place <= reached && tab}
          </section>
        ))}
      </div>
    </div>
  )
}
