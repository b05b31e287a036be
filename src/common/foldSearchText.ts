const accented = 'àâäáãåçéèêëíìîïñóòôöõúùûüýÿœæ’'
const plain = "aaaaaaceeeeiiiinooooouuuuyyoa'"
const unaccented = new Map([...accented].map((letter, place) => [letter, plain.charAt(place)]))
const anyAccented = new RegExp(`[${accented}]`, 'g')

/** Lower case without accents. One letter gives one letter: œ gives o. Every keyboard finds N’Guessan. */
export function foldSearchText(text: string | null | undefined): string {
  return (text ?? '').toLowerCase().replace(anyAccented, letter => unaccented.get(letter) as string)
}

/** What a search looks for: its words, folded. A telephone number or a bar code is one, however it is grouped. */
export function searchWords(query: string): string[] {
  const words = foldSearchText(query).split(/\s+/).filter(Boolean)
  const joined = words.join('')
  return /^\d+$/.test(joined) ? [joined] : words
}

/** The same for a name, whether the family's or the given one is written first. */
export const wordsInAnyOrder = (name: string): string => searchWords(name).toSorted().join(' ')

type Texts = (string | null | undefined)[]
const codesFollow = '\t'

/** Where a search looks, folded and without blanks, so that "500mg" finds "500 mg": in texts, then in codes. */
export function searchableText(texts: Texts, codes: Texts = []): string {
  const [inTexts, inCodes] = [texts, codes].map(part => part.map(text => text?.replace(/\s/g, '')).join('\n'))
  return foldSearchText(inTexts + codesFollow + inCodes)
}

/**
 * Takes the words of `searchWords`, in any order; no word matches everything. A code is found by the whole search alone:
 * the 80 of "atorvastatine 80" stands in many a bar code.
 */
export function matchesSearch(searchableText: string, words: string[]): boolean {
  const codes = searchableText.lastIndexOf(codesFollow)
  const texts = searchableText.slice(0, codes)
  return words.every(word => texts.includes(word)) || searchableText.includes(words.join(''), codes)
}

/** For SQL, which knows no accents: `glob` this finds whatever holds the folded word. Of other signs any will do. */
export function globPattern(word: string): string {
  return `*${word.replace(/./gu, letter => (/[a-z\d]/.test(letter) ? `[${formsOf(letter)}]` : '?'))}*`
}

function formsOf(letter: string): string {
  const forms = letter + [...accented].filter(form => unaccented.get(form) === letter).join('')
  return forms + forms.toUpperCase()
}
