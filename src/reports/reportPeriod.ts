/*
 * Turns a preset or two chosen days into a period that runs from the first midnight to the last
 * second, with a French label. Both ways go through `wholeDays`, so the hours a caller passes drop
 * out; the subtitle is then built from the period alone.
 */
import { daysBetween, lastSecondOf, startOfDay } from '../common/days'
import { formatDate } from '../common/format'

/** The periods that a report is read for. */
export const reportPeriodPresets = {
  today: "Aujourd'hui",
  yesterday: 'Hier',
  week: 'Cette semaine',
  month: 'Ce mois',
  last_month: 'Mois dernier',
  year: 'Cette année',
  custom: 'Personnalisé…',
}
export type ReportPreset = keyof typeof reportPeriodPresets
/** Those that the day alone decides. */
export type DatedPreset = Exclude<ReportPreset, 'custom'>

export interface ReportPeriod {
  preset: ReportPreset
  label: string
  from: Date
  /** Its last second. */
  to: Date
}

/** Both are days; their hours don't count. */
function wholeDays(preset: ReportPreset, first: Date, last: Date, label = reportPeriodPresets[preset]): ReportPeriod {
  return { preset, label, from: startOfDay(first), to: lastSecondOf(last) }
}

export function presetPeriod(preset: DatedPreset, now: Date): ReportPeriod {
  const [year, month] = [now.getFullYear(), now.getMonth()]
  // Sunday is 0 in `getDay`, so the shift makes Monday 0: Thursday gives (4 + 6) % 7 = 3, Sunday
  // 6.
  const sinceMonday = (now.getDay() + 6) % 7
  if (preset === 'yesterday') return wholeDays(preset, startOfDay(now, -1), startOfDay(now, -1))
  if (preset === 'week') return wholeDays(preset, startOfDay(now, -sinceMonday), now)
  if (preset === 'month') return wholeDays(preset, new Date(year, month), now)
  // Day 0 is the last of the month before; in January, month -1 is December of last year.
  if (preset === 'last_month') return wholeDays(preset, new Date(year, month - 1), new Date(year, month, 0))
  if (preset === 'year') return wholeDays(preset, new Date(year, 0), now)
  return wholeDays(preset, now, now)
}

export const customPeriod = (first: Date, last: Date) =>
  wholeDays('custom', first, last, `${formatDate(first)} – ${formatDate(last)}`)

/** The label with its days, unless it names them itself. */
export function periodSubtitle({ preset, label, from, to }: ReportPeriod): string {
  if (preset === 'custom') return label
  // On a Monday the week is a single day, which is written once.
  const days = daysBetween(from, to) === 0 ? formatDate(from) : `${formatDate(from)} – ${formatDate(to)}`
  return `${label} (${days})`
}
