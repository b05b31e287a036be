import { useState } from 'react'
import { startOfDay } from '../common/days'
import { formatDate } from '../common/format'
import { Calendar } from './Calendar'
import { OvButton } from './OvButton'
import { OvDialog } from './OvDialog'
import { showDialog } from './showDialog'

interface DateRange {
  start: Date
  end: Date
}

interface RangeQuestion {
  /** First and last day that can be chosen. */
  first: Date
  last: Date
  initial: DateRange
}

/** Asks for a period, and answers its first and last day at midnight; nothing when the user left without choosing. */
export function pickDateRange(question: RangeQuestion): Promise<DateRange | undefined> {
  return showDialog<DateRange>(close => <DateRangeDialog {...question} close={close} />)
}

function DateRangeDialog({ first, last, initial, close }: RangeQuestion & { close: (range?: DateRange) => void }) {
  const [start, setStart] = useState(startOfDay(initial.start))
  const [end, setEnd] = useState<Date | undefined>(startOfDay(initial.end))

  /** The first press begins a period, the second ends it. */
  const pick = (day: Date) => {
    const ends = !end && day >= start
    if (!ends) setStart(day)
    setEnd(ends ? day : undefined)
  }

  return (
    <OvDialog
      title="Choisir une période"
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Valider" action={end && (() => close({ start, end }))} />
        </>
      }
    >
      <p className="mb-2 text-center body-14 font-semibold text-strong tabular-nums">
        {formatDate(start)} – {end ? formatDate(end) : '…'}
      </p>
      <Calendar first={first} last={last} initial={end ?? start} from={start} to={end ?? start} onPick={pick} />
    </OvDialog>
  )
}
