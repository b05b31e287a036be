const accented = 'àâäáãåçéèêëíìîïñóòôöõúùûüýÿœæ’'
const plain = "aaaaaaceeeeiiiinooooouuuuyyoa'"
const unaccented = new Map([...accented].map((letter, place) => [letter, plain.charAt(place)]))
const anyAccented = new RegExp(`[${accented}]`, 'g')

/** Lower case without accents. One letter gives one letter: œ gives o. Every keyboard finds N’Guessan. */
export function foldSearchText(text: string | null | undefined): string {
  return (text ?? '').toLowerCase().replace(anyAccented, letter => unaccented.get(letter) as string)
}

/** What a search looks for: its words, folded. */
export function searchWords(query: string): string[] {
  return foldSearchText(query).split(/\s+/).filter(Boolean)
}

/** For SQL, which knows no accents: `glob` this finds whatever holds the folded word. Of other signs any will do. */
export function globPattern(word: string): string {
  return `*${word.replace(/./gu, letter => (/[a-z\d]/.test(letter) ? `[${formsOf(letter)}]` : '?'))}*`
}

function formsOf(letter: string): string {
  const forms = letter + [...accented].filter(form => unaccented.get(form) === letter).join('')
  return forms + forms.toUpperCase()
}
