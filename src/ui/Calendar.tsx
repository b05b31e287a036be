/*
 * Shows one month as a grid of day buttons, or a list of years in its place, and reports the day
 * that is pressed. `current` drives it all: it decides the month drawn and is the one day that Tab
 * can reach. Arrows, month buttons and year list change it through `goTo`, which keeps it between
 * the first and last day. The chosen period comes from the caller and only affects the look, so
 * moving about chooses nothing until `onPick` is called.
 */
import clsx from 'clsx'
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { startOfDay } from '../common/days'
import { Icon } from './Icon'
import { OvIconButton } from './OvIconButton'

interface CalendarProps {
  /** First and last day that can be chosen. */
  first: Date
  last: Date
  /** Where the calendar opens. */
  initial: Date
  /** The chosen day or period, its days at midnight. */
  from?: Date
  to?: Date
  onPick: (day: Date) => void
}

const monthName = new Intl.DateTimeFormat('fr-FR', { month: 'long', year: 'numeric' })
/**
 * The full date is what a screen reader hears for a day button, which shows only its number.
 */
const dayName = new Intl.DateTimeFormat('fr-FR', { dateStyle: 'full' })
/**
 * Monday first, in the order that `weekday` counts. Only the initial is shown, and since "mardi"
 * and "mercredi" share theirs, the full name is the key.
 */
const weekdays = ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi', 'samedi', 'dimanche']

/** One month of days, ready for the keyboard: the arrows go from day to day, Page up and Page down from month to month. */
export function Calendar({ initial, from, to = from, onPick, ...range }: CalendarProps) {
  // Limits are cut to midnight because days are compared as midnights: a `first` at 15:00 would
  // otherwise shut out its own day.
  const first = startOfDay(range.first)
  const last = startOfDay(range.last)
  // Moves a day outside the limits to the nearest one. A day that comes back changed is out of
  // range, which is how the buttons below are disabled.
  const within = (day: Date) => new Date(Math.min(Math.max(+day, +first), +last))
  const [current, setCurrent] = useState(() => within(startOfDay(initial)))
  const [choosingYear, setChoosingYear] = useState(false)
  const grid = useRef<HTMLDivElement>(null)

  // With 10 March as the first day, going back a month from 5 April gives 5 March, which becomes
  // 10 March.
  const goTo = (day: Date) => setCurrent(within(day))
  // Puts the focus on the current day when the calendar opens and when the year list gives way to
  // the days again.
  useLayoutEffect(() => {
    if (!choosingYear) focusCurrentDay(grid)
  }, [choosingYear])
  const move = (event: KeyboardEvent) => {
    const target = dayReachedBy(event.key, current)
    // Other keys, such as Tab and Enter, keep what the browser does with them.
    if (!target) return
    event.preventDefault()
    // The new day may lie in a month not yet drawn. Without `flushSync` its button would not exist
    // when the focus is moved on the next line.
    flushSync(() => goTo(target))
    focusCurrentDay(grid)
  }

  return (
    <div className="mx-auto w-70 touch:w-77">
      <div className="mb-2 flex items-center">
        <button
          type="button"
          aria-expanded={choosingYear}
          onClick={() => setChoosingYear(!choosingYear)}
          className="mr-auto flex h-10 items-center gap-1 rounded-[10px] px-3 body-14 font-semibold text-strong hover:bg-wash"
        >
          <span className="first-letter:uppercase">{monthName.format(current)}</span>
          <Icon icon={ChevronDown} size={16} />
        </button>
        <OvIconButton
          icon={ChevronLeft}
          label="Mois précédent"
          data-repeats
          action={+startOfMonth(current) > +first ? () => goTo(addMonths(current, -1)) : undefined}
        />
        <OvIconButton
          icon={ChevronRight}
          label="Mois suivant"
          data-repeats
          action={+startOfMonth(addMonths(current, 1)) <= +last ? () => goTo(addMonths(current, 1)) : undefined}
        />
      </div>
      {choosingYear ? (
        <YearList
          first={first.getFullYear()}
          last={last.getFullYear()}
          current={current.getFullYear()}
          onPick={year => {
            // The year is turned into months so that `addMonths` handles short ones: 29 February
            // 2024 goes to 28 February 2025.
            goTo(addMonths(current, (year - current.getFullYear()) * 12))
            setChoosingYear(false)
          }}
        />
      ) : (
        <div ref={grid} className="grid h-70 grid-cols-7 content-start touch:h-77">
          {weekdays.map(name => (
            <abbr
              key={name}
              title={name}
              className="grid h-10 place-items-center body-12 font-semibold text-muted uppercase no-underline touch:h-11"
            >
              {name[0]}
            </abbr>
          ))}
          {daysOfMonth(current).map((day, index) => (
            <button
              key={+day}
              type="button"
              aria-label={dayName.format(day)}
              aria-pressed={+day === +(from ?? 0) || +day === +(to ?? 0)}
              tabIndex={+day === +current ? 0 : -1}
              disabled={+day !== +within(day)}
              onClick={() => {
                // Makes the pressed day the one that Tab and the arrows start from.
                goTo(day)
                onPick(day)
              }}
              onKeyDown={move}
              style={{ gridColumnStart: index === 0 ? weekday(day) + 1 : undefined }}
              className={clsx(
                'size-10 body-14 tabular-nums touch:size-11 disabled:text-disabled',
                lookOf(day, from, to),
              )}
            >
              {day.getDate()}
            </button>
          ))}
        </div>
      )}
    </div>
  )
}

/**
 * Relies on the grid having a single button with tabindex 0, that of `current`.
 */
const focusCurrentDay = (grid: RefObject<HTMLElement | null>) =>
  grid.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus()

/**
 * The ends come before the days between them, and today's border shows only outside the period.
 * For a single day, `to` equals `from`, so it is drawn as an end.
 */
function lookOf(day: Date, from?: Date, to?: Date): string {
  if (from && to && (+day === +from || +day === +to)) return 'rounded-full bg-brand font-semibold text-white'
  if (from && to && day > from && day < to) return 'bg-brand-tint text-brand-ink'
  const today = +day === +startOfDay(new Date())
  return clsx('rounded-full enabled:hover:bg-wash', today && 'border border-brand-ink text-brand-ink')
}

interface YearListProps {
  first: number
  last: number
  current: number
  onPick: (year: number) => void
}

function YearList({ first, last, current, onPick }: YearListProps) {
  const list = useRef<HTMLDivElement>(null)
  // Focusing the current year also scrolls it into view in a long list.
  useLayoutEffect(() => {
    list.current?.querySelector<HTMLElement>('[aria-pressed=true]')?.focus()
  }, [])
  return (
    <div ref={list} className="grid h-70 grid-cols-4 content-start gap-1 overflow-y-auto touch:h-77">
      {Array.from({ length: last - first + 1 }, (_, index) => first + index).map(year => (
        <button
          key={year}
          type="button"
          aria-pressed={year === current}
          onClick={() => onPick(year)}
          className={clsx(
            'h-10 rounded-full body-14 tabular-nums touch:h-11',
            year === current ? 'bg-brand font-semibold text-white' : 'hover:bg-wash',
          )}
        >
          {year}
        </button>
      ))}
    </div>
  )
}

/**
 * No step is 0, so a falsy one means that the key is not an arrow.
 */
function dayReachedBy(key: string, from: Date): Date | undefined {
  const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 }
  if (steps[key]) return startOfDay(from, steps[key])
  if (key === 'PageUp') return addMonths(from, -1)
  if (key === 'PageDown') return addMonths(from, 1)
}

const startOfMonth = (day: Date) => new Date(day.getFullYear(), day.getMonth(), 1)
/** Monday is 0. */
const weekday = (day: Date) => (day.getDay() + 6) % 7

/** The same day of another month, or its last one when it is shorter. */
function addMonths(day: Date, months: number): Date {
  // Day 0 of a month is the last day of the one before. For 31 January 2025 plus one month this is
  // 28 February, while `sameDay` runs over to 3 March; the earlier of the two is taken.
  const lastOfMonth = new Date(day.getFullYear(), day.getMonth() + months + 1, 0)
  const sameDay = new Date(day.getFullYear(), day.getMonth() + months, day.getDate())
  return sameDay < lastOfMonth ? sameDay : lastOfMonth
}

function daysOfMonth(day: Date): Date[] {
  // Day 0 of the next month again, whose number is the length of this one.
  const length = new Date(day.getFullYear(), day.getMonth() + 1, 0).getDate()
  return Array.from({ length }, (_, index) => startOfDay(startOfMonth(day), index))
}
