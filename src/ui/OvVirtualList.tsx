import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual'
import clsx from 'clsx'
import { type ReactNode, useCallback, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { moveWithArrows } from './moveWithArrows'
import { OvPullToRefresh } from './OvPullToRefresh'

interface OvVirtualListProps<Row> {
  rows: Row[]
  /** The same function at every drawing: another one has all rows measured anew. */
  keyOf: (row: Row) => string | number
  /** About how high a row is, until it has been drawn. */
  rowHeight: number
  /** Scrolls with the rows, above them. Out of sight it stays, with the cursor in its search field. */
  head?: ReactNode
  children: (row: Row) => ReactNode
  /** What the rows are chosen by, such as a search: those of another one are shown from the first on. */
  choice?: string
  /** Names the rows, where the arrows go through them and Tab past them to what stands below the list. */
  label?: string
  /** The row to bring into view, each time that another object says so. */
  sought?: { key: string | number }
  /** Reads the rows again when a finger draws them down. */
  refresh?: () => Promise<unknown>
  className?: string
}

/** A list that scrolls in the height it is given and draws the rows in view alone, however many there are. */
export function OvVirtualList<Row>(props: OvVirtualListProps<Row>) {
  const { rows, keyOf, rowHeight, head, children, choice, label, sought, refresh, className } = props
  const scroller = useRef<HTMLDivElement>(null)
  const list = useVirtualizer({
    count: 1 + rows.length,
    getScrollElement: () => scroller.current,
    getItemKey: useCallback(index => (index === 0 ? 'head' : keyOf(rows[index - 1]!)), [rows, keyOf]),
    estimateSize: index => (index === 0 ? 0 : rowHeight),
    overscan: 4,
    rangeExtractor: range => [...new Set([0, ...defaultRangeExtractor(range)])],
  })
  // A page that is shown again runs its effects anew: its list stays where it was.
  const shownChoice = useRef(choice)
  useLayoutEffect(() => {
    if (shownChoice.current === choice) return
    shownChoice.current = choice
    scroller.current?.scrollTo({ top: 0 })
  }, [choice])
  const show = useEffectEvent((key: string | number) => {
    const index = rows.findIndex(row => keyOf(row) === key)
    if (index >= 0) list.scrollToIndex(index + 1, { align: 'center' })
  })
  useEffect(() => {
    if (sought) show(sought.key)
  }, [sought])
  const [top, ...others] = list.getVirtualItems().map(({ key, index, start }) => (
    <div
      key={key}
      ref={list.measureElement}
      data-index={index}
      data-row={index === 0 ? undefined : ''}
      className="absolute inset-x-0 top-0"
      style={{ translate: `0 ${start}px` }}
    >
      {index === 0 ? head : children(rows[index - 1]!)}
    </div>
  ))
  const drawn = (
    <div className="relative" style={{ height: list.getTotalSize() }}>
      {top}
      {label ? (
        <div role="toolbar" aria-label={label} onKeyDown={moveWithArrows}>
          {others}
        </div>
      ) : (
        others
      )}
    </div>
  )
  return refresh ? (
    <OvPullToRefresh ref={scroller} refresh={refresh} className={className}>
      {drawn}
    </OvPullToRefresh>
  ) : (
    <div ref={scroller} className={clsx('overflow-y-auto', className)}>
      {drawn}
    </div>
  )
}
