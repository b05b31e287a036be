const accented = 'àâäáãåçéèêëíìîïñóòôöõúùûüýÿœæ'
const plain = 'aaaaaaceeeeiiiinooooouuuuyyoa'
const unaccented = new Map([...accented].map((letter, place) => [letter, plain.charAt(place)]))
const anyAccented = new RegExp(`[${accented}]`, 'g')

/** Lower case without accents. One letter gives one letter: œ gives o. */
export function foldSearchText(text: string | null | undefined): string {
  return (text ?? '').toLowerCase().replace(anyAccented, letter => unaccented.get(letter) as string)
}

/** What a search looks for: its words, folded. */
export function searchWords(query: string): string[] {
  return foldSearchText(query).split(/\s+/).filter(Boolean)
}
