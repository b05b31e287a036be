import { useState } from 'react'
import { parseTimeText } from '../../common/fieldFormat'
import { formatTime } from '../../common/format'
import { DateField } from '../../ui/DateField'
import { OvTextField } from '../../ui/OvTextField'

interface DateTimeFieldProps {
  label: string
  value: Date
  onChange: (moment: Date) => void
  first: Date
  last: Date
  'data-testid': string
}

/** A day and its hour. What can't be read as one leaves the last moment in place. */
export function DateTimeField({ label, value, onChange, first, last, ...rest }: DateTimeFieldProps) {
  function changeDay(day?: Date) {
    if (day) onChange(new Date(day.getFullYear(), day.getMonth(), day.getDate(), value.getHours(), value.getMinutes()))
  }
  return (
    <div className="flex gap-3">
      <DateField
        label={label}
        value={value}
        onChange={changeDay}
        first={first}
        last={last}
        className="flex-1"
        {...rest}
      />
      <TimeField label={`${label}, heure`} value={value} onChange={onChange} />
    </div>
  )
}

/** The browser's own field would speak its language, and count to twelve in some. */
function TimeField({ label, value, onChange }: Pick<DateTimeFieldProps, 'label' | 'value' | 'onChange'>) {
  const [typed, setTyped] = useState<string>()
  function type(text: string) {
    setTyped(text)
    const time = parseTimeText(text)
    if (time) onChange(new Date(new Date(value).setHours(...time, 0, 0)))
  }
  function leave() {
    // A single figure may have been the first of two until now.
    if (typed?.length === 1) type(`0${typed}`)
    setTyped(undefined)
  }
  return (
    <OvTextField
      aria-label={label}
      inputMode="numeric"
      hint="hh:mm"
      value={typed ?? formatTime(value)}
      onChange={type}
      onBlur={leave}
      data-replaced
      className="w-24"
    />
  )
}
