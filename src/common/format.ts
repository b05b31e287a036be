import { daysBetween } from './days'
import { roundTo3Decimals } from './quantities'
import { roundHalfAway } from './roundHalfAway'

const narrowNoBreakSpace = '\u202f'

/** 2345678.5 gives "2 345 679 FCFA": narrow no-break spaces between the groups, an ordinary one before the currency. */
export function formatMoney(amount: number): string {
  return `${formatPlainAmount(amount)} FCFA`
}

/** The amount as `formatMoney` writes it, without the currency. */
export function formatPlainAmount(amount: number): string {
  return formatCount(roundHalfAway(amount))
}

/** What one piece costs, with the decimals it has: 1012.5 gives "1 012,5 FCFA". Rounded, it wouldn't make its total. */
export function formatUnitPrice(price: number): string {
  return `${formatPlainUnitPrice(price)} FCFA`
}

export function formatPlainUnitPrice(price: number): string {
  const [francs, cents] = String(Number(price.toFixed(2))).split('.')
  return formatCount(Number(francs)) + (cents ? `,${cents}` : '')
}

export function formatCount(count: number): string {
  return String(count).replace(/\B(?=(\d{3})+$)/g, narrowNoBreakSpace)
}

/** 1500 gives "1500", 1.5 gives "1,5": never grouped, at most three decimals. */
export function formatQuantity(quantity: number): string {
  return String(roundTo3Decimals(quantity)).replace('.', ',')
}

/** Short amounts for badges and chart axes, with a decimal point: 1500 gives "1.5K FCFA". */
export function formatCompactMoney(amount: number): string {
  const size = Math.abs(amount)
  if (size >= 1_000_000) return `${withOneDecimalUnlessWhole(amount / 1_000_000)}M FCFA`
  if (size >= 1_000) return `${withOneDecimalUnlessWhole(amount / 1_000)}K FCFA`
  return `${withOneDecimalUnlessWhole(amount)} FCFA`
}

/** 05/03/2025 */
export function formatDate(date: Date): string {
  return `${padded(date.getDate())}/${padded(date.getMonth() + 1)}/${padded(date.getFullYear(), 4)}`
}

/** 03/2025, as boxes have their expiry date. */
export function formatMonth(date: Date): string {
  return formatDate(date).slice(3)
}

/** 09:07 */
export function formatTime(date: Date): string {
  return `${padded(date.getHours())}:${padded(date.getMinutes())}`
}

/** 05/03/2025 09:07 */
export function formatDateTime(date: Date): string {
  return `${formatDate(date)} ${formatTime(date)}`
}

/** "09:07"; on another day than `day`, "le 05/03/2025 à 09:07". */
export function formatMoment(date: Date, day = new Date()): string {
  const time = formatTime(date)
  return daysBetween(date, day) === 0 ? time : `le ${formatDate(date)} à ${time}`
}

/** The same after a verb: "à 09:07". */
export function formatAtMoment(date: Date, day?: Date): string {
  return formatMoment(date, day).replace(/^\d/, 'à $&')
}

/** "Aujourd'hui", "Hier", "Il y a 3 jours", "Il y a 2 semaines", then the date. */
export function relativeDayLabel(date: Date, today = new Date()): string {
  const days = daysBetween(date, today)
  if (days === 0) return "Aujourd'hui"
  if (days === 1) return 'Hier'
  if (days < 0 || days >= 30) return formatDate(date)
  if (days < 7) return `Il y a ${days} jours`
  const weeks = Math.floor(days / 7)
  return `Il y a ${weeks} semaine${plural(weeks)}`
}

/** "Hier à 18:05", and the date in place of the day from the day before yesterday on. */
export function relativeDateTimeLabel(date: Date, today = new Date()): string {
  const day = relativeDayLabel(date, today)
  return `${day.startsWith('Il y a') ? formatDate(date) : day} à ${formatTime(date)}`
}

/** TKT2612210003 is the third ticket of 21 December 2026; other documents are numbered alike. */
export function formatDocumentNumber(prefix: string, day: Date, number: number): string {
  const date = [day.getFullYear() % 100, day.getMonth() + 1, day.getDate()].map(part => padded(part))
  return `${prefix}${date.join('')}${padded(number, 4)}`
}

/** "de Moussa", "de Yao", but "d'Awa". */
export const ofName = (name = '') => (/^([aeiouàâéèêëîïôûœ]|y[^aeiouéè])/i.test(name) ? `d'${name}` : `de ${name}`)

/** The "s" after a count, from two on: "0 produit", "2 produits". */
export function plural(count: number): string {
  return count > 1 ? 's' : ''
}

function withOneDecimalUnlessWhole(value: number): string {
  return Number.isInteger(value) ? String(value) : (roundHalfAway(value * 10) / 10).toFixed(1)
}

function padded(value: number, digits = 2): string {
  return String(value).padStart(digits, '0')
}
