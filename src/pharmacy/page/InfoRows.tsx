interface InfoRowsProps {
  /** What has no value isn't shown. */
  rows: [label: string, value: string | null | undefined | false][]
}

/** What is known of something, its names in one column and its values in the other. */
export function InfoRows({ rows }: InfoRowsProps) {
  return (
    <dl className="grid grid-cols-[150px_minmax(0,1fr)] gap-y-1.5">
      {rows
        .filter(([, value]) => value && value.trim() !== '')
        .map(([label, value]) => (
          <div key={label} className="col-span-2 grid grid-cols-subgrid items-baseline">
            <dt className="body-13 text-muted">{label}</dt>
            <dd className="wrap-anywhere whitespace-pre-line text-strong select-text">{value}</dd>
          </div>
        ))}
    </dl>
  )
}
