/** Turns while something is awaited, in the colour of the text around it. */
export function OvSpinner({ size = 24, label }: { size?: number; label?: string }) {
  const radius = size / 2 - 1
  return (
    <svg
      width={size}
      height={size}
      className="shrink-0 animate-spin"
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      strokeLinecap="round"
      role={label && 'progressbar'}
      aria-label={label}
      aria-hidden={!label}
    >
      {label && <circle cx={size / 2} cy={size / 2} r={radius} className="stroke-fill" />}
      <circle cx={size / 2} cy={size / 2} r={radius} pathLength={100} strokeDasharray="70 100" />
    </svg>
  )
}
