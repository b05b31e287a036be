import { roundHalfAway } from './roundHalfAway'

const upToSixteen =
  'zéro un deux trois quatre cinq six sept huit neuf dix onze douze treize quatorze quinze seize'.split(' ')
const tens = ['', '', 'vingt', 'trente', 'quarante', 'cinquante', 'soixante']

/** As cheques and invoices spell it: 200000 gives "Deux cent mille francs CFA". */
export function amountInWords(amount: number): string {
  const words = frenchNumberWords(roundHalfAway(amount))
  return `${words.charAt(0).toUpperCase()}${words.slice(1)} francs CFA`
}

function frenchNumberWords(number: number): string {
  if (number < 0) return `moins ${frenchNumberWords(-number)}`
  if (number === 0) return 'zéro'
  const thousands = Math.floor(number / 1000) % 1000
  return [
    groupWords(Math.floor(number / 1e9), 'milliard'),
    groupWords(Math.floor(number / 1e6) % 1000, 'million'),
    // "Mille" is a numeral, which "cent" and "vingt" before it agree with no more.
    thousands > 1 ? `${frenchWordsBelowThousand(thousands, false)} mille` : thousands === 1 && 'mille',
    number % 1000 > 0 && frenchWordsBelowThousand(number % 1000, true),
  ]
    .filter(Boolean)
    .join(' ')
}

function groupWords(count: number, name: string): string {
  if (count === 0) return ''
  // From a thousand milliards on the count is a number of its own.
  return `${count < 1000 ? frenchWordsBelowThousand(count, true) : frenchNumberWords(count)} ${name}${count > 1 ? 's' : ''}`
}

/** `isLast`: nothing that it counts follows, so that "cent" and "vingt" take their plural. */
function frenchWordsBelowThousand(number: number, isLast: boolean): string {
  const [hundreds, rest] = [Math.floor(number / 100), number % 100]
  const restWords = rest > 0 ? frenchWordsBelowHundred(rest, isLast) : ''
  if (hundreds === 0) return restWords
  const hundred = hundreds === 1 ? 'cent' : `${upToSixteen[hundreds]} cent${rest === 0 && isLast ? 's' : ''}`
  return restWords ? `${hundred} ${restWords}` : hundred
}

function frenchWordsBelowHundred(number: number, isLast: boolean): string {
  if (number <= 16) return upToSixteen[number]!
  if (number < 20) return `dix-${upToSixteen[number - 10]}`
  if (number === 71) return 'soixante et onze'
  if (number === 80) return isLast ? 'quatre-vingts' : 'quatre-vingt'
  if (number > 80) return `quatre-vingt-${frenchWordsBelowHundred(number - 80, isLast)}`
  if (number >= 70) return `soixante-${frenchWordsBelowHundred(number - 60, isLast)}`
  const [ten, unit] = [tens[Math.floor(number / 10)]!, number % 10]
  if (unit === 0) return ten
  return unit === 1 ? `${ten} et un` : `${ten}-${upToSixteen[unit]}`
}
