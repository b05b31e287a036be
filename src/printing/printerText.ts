import { roundHalfAway } from '../common/roundHalfAway'

const accented = 'àâäáãåçéèêëíìîïñóòôöõúùûüýÿÀÂÄÁÃÅÇÉÈÊËÍÌÎÏÑÓÒÔÖÕÚÙÛÜÝ’«»'
const plain = 'aaaaaaceeeeiiiinooooouuuuyyAAAAAACEEEEIIIINOOOOOUUUUY\'""'
const unaccented = new Map<string, string>([
  ...[...accented].map((sign, place): [string, string] => [sign, plain.charAt(place)]),
  ['œ', 'oe'],
  ['Œ', 'OE'],
  ['°', 'o'],
  ['·', '-'],
  ['×', 'x'],
  // Two signs that look alike; doses are written with either.
  ['\u00b5', 'u'],
  ['\u03bc', 'u'],
  ['®', ''],
  ['™', ''],
])

function foldAccents(text: string): string {
  return text.replace(/[^\0-\x7f]/g, sign => unaccented.get(sign) ?? sign)
}

/**
 * Text pasted from elsewhere may have an accent beside its letter, "fl" as a single sign, and marks that nobody sees,
 * such as those around a telephone number.
 */
export function usualSigns(text: string): string {
  return text
    .replace(/\p{Cf}/gu, '')
    .normalize('NFC')
    .replace(/[\ufb00-\ufb06]/g, joined => joined.normalize('NFKC'))
}

/** What a receipt printer can print: ASCII. Nothing that a user typed may reach it as a command. */
export function cleanPrinterText(text: string): string {
  return foldAccents(usualSigns(text))
    .replace(/[\u00a0\u2007\u2009\u202f\t]/g, ' ')
    .replace(/[–—]/g, '-')
    .replaceAll('…', '...')
    .replaceAll('€', 'EUR')
    .replace(/[^\n\x20-\x7e]/gu, '?')
}

/** An amount as tickets show it, with plain blanks: 1234.5 gives "1 235 FCFA". */
export function formatFcfa(amount: number): string {
  const digits = String(Math.abs(roundHalfAway(amount))).replace(/\B(?=(\d{3})+$)/g, ' ')
  return `${amount < 0 ? '-' : ''}${digits} FCFA`
}
