/*
 * Draws a bar chart with plain HTML elements, one group of bars per row and one bar per series.
 * Heights and positions are percentages of the given range, so bars and amount lines share one
 * scale. Hovering a bar measures it on screen and keeps its text and place in state, from which
 * BarText is drawn above it.
 */
import clsx from 'clsx'
import { useRef, useState } from 'react'
import { formatCompactMoney } from '../../common/format'
import { axisTicks } from '../axisTicks'

export interface BarSeries<Row> {
  value: (row: Row) => number
  color: (row: Row) => string
  /** What a touched bar tells, in two lines. */
  text: (row: Row) => string
}

/**
 * The chart doesn't work out the range itself: the caller must give one that includes 0, where the
 * bars start, and whose ends differ, since the scale divides by their distance.
 */
interface BarsChartProps<Row> {
  rows: Row[]
  /** Side by side for each row. */
  series: BarSeries<Row>[]
  /** Under the row; nothing where there is no room for it. */
  labelOf: (row: Row, index: number) => string
  /**
   * Left out, no label is strong.
   */
  isLabelStrong?: (row: Row, index: number) => boolean
  /**
   * In pixels, and an upper bound: bars shrink, down to one pixel, when the row has too little
   * room.
   */
  barWidth: number
  cornerRadius: number
  /** The lowest and the highest value that have room. */
  range: [number, number]
  /** At the left, with lines across. */
  showsAmounts?: boolean
  height: number
}

/**
 * Pixels from the left and top edges of the chart, not of the window.
 */
interface Touched {
  text: string
  middle: number
  top: number
}

export function BarsChart<Row>(props: BarsChartProps<Row>) {
  const { rows, series, labelOf, isLabelStrong, barWidth, cornerRadius, range, showsAmounts, height } = props
  const [lowest, highest] = range
  const chart = useRef<HTMLDivElement>(null)
  const [touched, setTouched] = useState<Touched>()
  // With a range of -100 to 300, an amount of 200 starts at 25% and is 50% high; a loss of 50
  // starts at 12.5% and is 12.5% high, so it ends at the line of 0.
  const share = (amount: number) => `${(100 * amount) / (highest - lowest)}%`
  /** A loss hangs from the line of 0, rounded at its lower end. */
  const shapeOf = (amount: number) => ({
    bottom: share(Math.min(0, amount) - lowest),
    height: share(Math.abs(amount)),
    borderRadius: amount < 0 ? `0 0 ${cornerRadius}px ${cornerRadius}px` : `${cornerRadius}px ${cornerRadius}px 0 0`,
  })

  function touch(bar: Element, text: string) {
    // Both boxes are measured against the window, so subtracting the chart's own place gives the
    // coordinates that BarText, positioned within the chart, needs. The chart element exists by
    // then, as the bars are inside it.
    const place = chart.current!.getBoundingClientRect()
    const { left, width, top } = bar.getBoundingClientRect()
    setTouched({ text, middle: left + width / 2 - place.left, top: top - place.top })
  }
  // Rows and series are keyed by position, so new figures reuse the bars already there and their
  // height and bottom move smoothly.
  return (
    <div ref={chart} className="relative pt-1 pb-7 text-[11px]" style={{ height }}>
      <div className={clsx('relative h-full', showsAmounts && 'ml-19')}>
        {showsAmounts &&
          axisTicks(range).map(tick => (
            <div
              key={tick}
              className="absolute inset-x-0 border-t border-card"
              style={{ bottom: share(tick - lowest) }}
            >
              <span className="absolute right-full -translate-y-1/2 pr-2 whitespace-nowrap text-muted">
                {formatCompactMoney(tick)}
              </span>
            </div>
          ))}
        <div className="absolute inset-0 flex">
          {rows.map((row, index) => (
            <div key={index} className="relative flex min-w-0 flex-1 justify-center gap-[min(4px,15%)]">
              {series.map(({ value, color, text }, place) => (
                <div key={place} className="relative min-w-px" style={{ width: barWidth }}>
                  <div
                    role="img"
                    aria-label={text(row)}
                    onMouseEnter={event => touch(event.currentTarget, text(row))}
                    onMouseLeave={() => setTouched(undefined)}
                    className="absolute inset-x-0 transition-[bottom,height] duration-150"
                    style={{ background: color(row), ...shapeOf(value(row)) }}
                  />
                </div>
              ))}
              <span
                className={clsx(
                  'absolute top-full left-1/2 -translate-x-1/2 pt-1.5 whitespace-nowrap',
                  isLabelStrong?.(row, index) ? 'font-bold text-strong' : 'text-muted',
                )}
              >
                {labelOf(row, index)}
              </span>
            </div>
          ))}
        </div>
      </div>
      {touched && <BarText {...touched} />}
    </div>
  )
}

/** Above the bar, and never beyond the sides of the chart. */
const BarText = ({ text, middle, top }: Touched) => (
  <div
    className="pointer-events-none absolute z-10 -translate-1/2 -translate-y-full rounded-[10px] bg-strong px-4 py-2 text-center body-12 font-semibold whitespace-pre text-(--tooltip-text)"
    style={{ left: `clamp(76px, ${middle}px, calc(100% - 76px))`, top: top - 16 }}
  >
    {text}
  </div>
)
