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

/** Where words are looked for, folded: each text as it is, and without its blanks, so that "500mg" finds "500 mg". */
export function searchableText(texts: (string | null | undefined)[]): string {
  return foldSearchText(texts.flatMap(text => (text ? [text, text.replace(/\s/g, '')] : [])).join('\n'))
}

/** Takes the words of `searchWords`, in any order; no word matches everything. */
export function matchesSearch(searchableText: string, words: string[]): boolean {
  return words.every(word => searchableText.includes(word))
}

/** For SQL, which knows no accents: `glob` this finds whatever holds the folded word. Of other signs any will do. */
export function globPattern(word: string): string {
  return `*${word.replace(/./gu, letter => (/[a-z\d]/.test(letter) ? `[${formsOf(letter)}]` : '?'))}*`
}

function formsOf(letter: string): string {
  const forms = letter + [...accented].filter(form => unaccented.get(form) === letter).join('')
  return forms + forms.toUpperCase()
}
