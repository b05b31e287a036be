type Props = {
  /** In time order; fewer than two draw nothing. */
  values: number[]
  lineColor: string
  fillColor: string
}

/** One unit is the whole width, or the height less the 3 pixels kept above and below for the thickness of the line. */
const field = {
  viewBox: '0 0 1 1',
  preserveAspectRatio: 'none',
  className: 'absolute top-[3px] h-[calc(100%-6px)] w-full overflow-visible',
}

/** A trend line without axes, as large as its place. */
export function SparklinePainter({ values, lineColor, fillColor }: Props) {
  if (values.length < 2) return null
  const depths = sparklineDepths(values)
  const line = depths.map((depth, index) => `${index / (depths.length - 1)},${depth}`).join('L')
  return (
    <div className="relative size-full">
      <svg aria-hidden {...field} style={{ clipPath: 'inset(-3px 0)' }}>
        <path d={`M${line}V99H0`} fill={fillColor} />
      </svg>
      <svg
        aria-hidden
        {...field}
        fill="none"
        stroke={lineColor}
        strokeWidth={2}
        strokeLinecap="round"
        strokeLinejoin="round"
      >
        <path d={`M${line}`} vectorEffect="non-scaling-stroke" />
      </svg>
      <span
        className="absolute left-full size-1.5 -translate-1/2 rounded-full"
        style={{ top: `calc(3px + (100% - 6px) * ${depths.at(-1)})`, background: lineColor }}
      />
    </div>
  )
}

/** How far below the largest value each one lies: 0 to 1. Equal values all lie at the bottom. */
export function sparklineDepths(values: number[]): number[] {
  const max = Math.max(...values)
  const range = max - Math.min(...values)
  return values.map(value => (range < 1e-9 ? 1 : (max - value) / range))
}
