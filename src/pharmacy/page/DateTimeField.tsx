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
  function changeTime(text: string) {
    const [hours, minutes] = text.split(':').map(Number)
    const moment = new Date(value)
    if (minutes !== undefined) onChange(new Date(moment.setHours(hours!, minutes, 0, 0)))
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
      <OvTextField
        aria-label={`${label}, heure`}
        type="time"
        value={formatTime(value)}
        onChange={changeTime}
        className="w-36"
      />
    </div>
  )
}
