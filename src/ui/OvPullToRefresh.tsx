import clsx from 'clsx'
import { type ReactNode, type RefObject, type TouchEvent, useRef, useState } from 'react'
import { OvSpinner } from './OvSpinner'

interface OvPullToRefreshProps {
  refresh: () => Promise<unknown>
  children: ReactNode
  /** The scrolling element, for whoever has to scroll it or draws only what is in view. */
  ref?: RefObject<HTMLDivElement | null>
  className?: string
}

/** How far a finger draws the content before letting go means "read it again". */
const enough = 120
const furthest = 180

/** Scrolls what is taller than its place; drawn down beyond the top with a finger, it is read again. */
export function OvPullToRefresh({ refresh, children, ref, className }: OvPullToRefreshProps) {
  const startedAt = useRef<number>(undefined)
  const [distance, setDistance] = useState(0)
  const [busy, setBusy] = useState(false)

  function start({ touches, currentTarget }: TouchEvent) {
    startedAt.current = currentTarget.scrollTop <= 0 && !busy ? touches[0]?.clientY : undefined
  }
  function move({ touches, currentTarget }: TouchEvent) {
    if (startedAt.current === undefined) return
    const drawn = (touches[0]?.clientY ?? 0) - startedAt.current
    setDistance(currentTarget.scrollTop > 0 ? 0 : Math.max(0, Math.min(drawn, furthest)))
  }
  async function letGo() {
    setDistance(0)
    if (distance < enough) return
    setBusy(true)
    await refresh().finally(() => setBusy(false))
  }

  return (
    <div className={clsx('relative', className)}>
      <div
        ref={ref}
        className="h-full overflow-y-auto overscroll-contain"
        onTouchStart={start}
        onTouchMove={move}
        onTouchEnd={letGo}
        onTouchCancel={() => setDistance(0)}
      >
        {children}
      </div>
      {(distance > 0 || busy) && (
        <span
          className={clsx(
            'pointer-events-none absolute top-0 left-1/2 flex size-10 -translate-x-1/2 items-center justify-center rounded-full bg-surface shadow-menu',
            busy || distance >= enough ? 'text-progress' : 'text-disabled',
          )}
          style={{ marginTop: busy ? 16 : distance / 3 - 24 }}
        >
          <OvSpinner size={22} />
        </span>
      )}
    </div>
  )
}
