/*
 * Decides which prescriptions the register holds: a period gives the bounds of dates, a filter and
 * a query then narrow what lies within them. `isFoundBy` takes the search first and returns the
 * test for one view, which has to pass both the filter and the query.
 */
import { startOfDay } from '../common/days'
import { foldSearchText, searchWords } from '../common/foldSearchText'
import type { Period } from './Period'
import { hasNarcotic, isRenewable, type PrescriptionView } from './PrescriptionView'

export const RegisterPeriod = { today: "Aujourd'hui", week: '7 jours', month: 'Ce mois', all: 'Tout' }
export type RegisterPeriod = keyof typeof RegisterPeriod

export const RegisterFilter = {
  all: 'Toutes',
  renewable: 'À renouveler',
  exempted: 'Sans ordonnance',
  narcotic: 'Stupéfiants',
}
export type RegisterFilter = keyof typeof RegisterFilter

/** On screen; paper has room for all. */
export const mostShown = 500

/** What the register shows, on screen and on paper. */
export interface RegisterSearch {
  period: RegisterPeriod
  filter: RegisterFilter
  query: string
}

export function periodRange(period: RegisterPeriod, now = new Date()): Period {
  // `Period` leaves out its end, so the bound is the start of tomorrow: all of today counts.
  const to = startOfDay(now, 1)
  if (period === 'today') return { from: startOfDay(now), to }
  if (period === 'week') return { from: startOfDay(now, -6), to }
  return period === 'month' ? { from: new Date(now.getFullYear(), now.getMonth(), 1), to } : {}
}

export const isNarrowing = ({ filter, query }: RegisterSearch) => filter !== 'all' || query.trim() !== ''

export const isFoundBy =
  ({ filter, query }: RegisterSearch) =>
  (view: PrescriptionView) =>
    matchesFilter(view, filter) && matchesRegisterSearch(view, query)

export function matchesFilter(view: PrescriptionView, filter: RegisterFilter): boolean {
  if (filter === 'renewable') return isRenewable(view)
  if (filter === 'exempted') return view.prescription.exempted
  // Only `all` and `narcotic` get this far.
  return filter === 'all' || hasNarcotic(view)
}

/** Every word of the query stands somewhere: in number, names, ticket or medicines. */
export function matchesRegisterSearch({ prescription, sale, items }: PrescriptionView, query: string): boolean {
  const { number, patientName, prescriberName } = prescription
  const texts = [number, patientName, prescriberName, sale?.reference, ...items.map(item => item.productName)]
  const text = foldSearchText(texts.filter(Boolean).join(' '))
  // Parts of words count, and each may stand in another text. Without words `every` holds, so a
  // blank query finds everything.
  return searchWords(query).every(word => text.includes(word))
}
