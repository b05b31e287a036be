import type { ReactNode } from 'react'

export type OvOption<T> = {
  value: T
  label: string
  /** Stands before the label, such as an `OvIconBadge`. */
  mark?: ReactNode
  /** A second, muted line. */
  detail?: ReactNode
  disabled?: boolean
}

/** What a list that opens under its field shows of an option. */
export function OptionBody({ label, mark, detail }: Omit<OvOption<unknown>, 'value'>) {
  return (
    <>
      {mark}
      <span className="min-w-0 flex-1">
        <span className="block truncate whitespace-pre">{label}</span>
        {detail && <span className="block truncate text-[12px] whitespace-pre font-normal text-muted">{detail}</span>}
      </span>
    </>
  )
}
