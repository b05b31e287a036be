import { useState } from 'react'
import { Bar, BarChart, CartesianGrid, Rectangle, XAxis, YAxis } from 'recharts'
import { formatCompactMoney } from '../../common/format'
import { axisTicks } from '../axisTicks'

export interface BarSeries<Row> {
  value: (row: Row) => number
  color: (row: Row) => string
  /** What a touched bar tells, in two lines. */
  text: (row: Row) => string
}

interface BarsChartProps<Row> {
  rows: Row[]
  /** Side by side for each row. */
  series: BarSeries<Row>[]
  /** Under the row; nothing where there is no room for it. */
  labelOf: (row: Row, index: number) => string
  isLabelStrong?: (row: Row, index: number) => boolean
  barWidth: number
  cornerRadius: number
  /** The lowest and the highest value that have room. */
  range: [number, number]
  /** At the left, with lines across. */
  showsAmounts?: boolean
  height: number
}

interface Touched {
  text: string
  middle: number
  top: number
}

export function BarsChart<Row>(props: BarsChartProps<Row>) {
  const { rows, series, labelOf, isLabelStrong, barWidth, cornerRadius, range, showsAmounts, height } = props
  const [touched, setTouched] = useState<Touched>()
  return (
    <div className="relative">
      <BarChart
        responsive
        data={rows}
        barGap={4}
        barSize={barWidth}
        margin={{ top: 4, right: 4, bottom: 0, left: 0 }}
        style={{ width: '100%', height }}
        accessibilityLayer={false}
      >
        {showsAmounts && <CartesianGrid vertical={false} stroke="var(--card)" />}
        <XAxis
          interval={0}
          axisLine={false}
          tickLine={false}
          tick={({ x, y, payload: { value: index } }) => (
            <text
              x={x}
              y={y}
              dy={10}
              textAnchor="middle"
              className={isLabelStrong?.(rows[index]!, index) ? 'fill-strong font-bold' : 'fill-muted'}
              fontSize={11}
            >
              {labelOf(rows[index]!, index)}
            </text>
          )}
        />
        <YAxis
          hide={!showsAmounts}
          width={76}
          domain={range}
          ticks={axisTicks(range)}
          tickFormatter={formatCompactMoney}
          axisLine={false}
          tickLine={false}
          tick={{ fontSize: 11, fill: 'var(--muted)' }}
        />
        {series.map(({ value, color, text }, place) => (
          <Bar
            key={place}
            dataKey={value}
            animationDuration={150}
            shape={({ x, y, width, height, payload }) => (
              <Rectangle
                {...{ x, y, width, height }}
                fill={color(payload)}
                radius={[cornerRadius, cornerRadius, 0, 0]}
              />
            )}
            onMouseEnter={({ x, y, width, height, payload }) =>
              setTouched({ text: text(payload), middle: x + width / 2, top: Math.min(y, y + height) })
            }
            onMouseLeave={() => setTouched(undefined)}
          />
        ))}
      </BarChart>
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
