import { CalendarDays, X } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { startOfDay } from '../common/days'
import { parseDateText, parseMonthText } from '../common/fieldFormat'
import { formatDate } from '../common/format'
import { afterPress } from './afterPress'
import { OvIconButton } from './OvIconButton'
import { OvTextField } from './OvTextField'
import { pickDate } from './pickDate'

type Props = Omit<ComponentProps<typeof OvTextField>, 'value' | 'onChange' | 'trailing'> & {
  label: string
  /** None while the field is empty or holds no day that can be chosen. */
  value?: Date
  onChange: (day?: Date) => void
  /** First and last day that can be chosen. */
  first: Date
  last: Date
  /** Where the calendar opens while there is no value that can be chosen. */
  initial?: Date
  /** Names the button that takes the day away, such as "Sans date". */
  clear?: string
  /** A month alone, as boxes have it, means its last day. */
  takesMonths?: boolean
}

/** A day, typed as 050325 or 5/3/2025 or chosen in the calendar. */
export function DateField(props: Props) {
  const { value, onChange, first, last, initial = new Date(), clear, takesMonths, ...field } = props
  const [typed, setTyped] = useState<string>()
  const [isLeft, setLeft] = useState(false)
  const isUnread = Boolean(typed && !value)

  const read = (text: string) => parseDateText(text, last) ?? (takesMonths ? parseMonthText(text) : undefined)
  const fault = read(typed ?? '')
    ? `Une date entre le ${formatDate(first)} et le ${formatDate(last)}`
    : "Cette date n'existe pas"

  function type(text: string) {
    const day = read(text)
    setTyped(text)
    setLeft(false)
    onChange(day && day >= startOfDay(first) && day <= last ? day : undefined)
  }
  /** A day that was understood is then written out in full. */
  function leave() {
    if (value) setTyped(undefined)
    afterPress(() => setLeft(true))
  }
  async function choose() {
    const day = await pickDate({ title: field.label, first, last, initial: value && value >= first ? value : initial })
    if (!day) return
    setTyped(undefined)
    onChange(day)
  }

  return (
    <OvTextField
      hint="jj/mm/aaaa"
      inputMode="numeric"
      {...field}
      value={typed ?? (value ? formatDate(value) : '')}
      onChange={type}
      onBlur={leave}
      // To be mended before its form is sent: it would pass for none.
      data-unread={isUnread || undefined}
      error={isUnread && isLeft ? fault : field.error}
      trailing={
        <>
          {clear && value && <OvIconButton icon={X} label={clear} compact action={() => type('')} />}
          <OvIconButton icon={CalendarDays} label="Choisir dans le calendrier" compact action={choose} />
        </>
      }
    />
  )
}
