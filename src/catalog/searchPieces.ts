import { matchesSearch } from '../common/foldSearchText'
import type { ListedProduct } from './sellingList'

/**
 * Some products of a long list, with their texts joined. Looking into 20,000 separate texts takes longer than drawing
 * what is found; looking into 80 takes a millisecond.
 */
export interface SearchPiece {
  products: ListedProduct[]
  text: string
  /** Where the text of each product ends. */
  ends: number[]
}

const pieceLength = 250

/** Cuts a list into pieces. Those of `known` in which nothing has changed are taken over. */
export function searchPieces(products: ListedProduct[], known: SearchPiece[] = []): SearchPiece[] {
  const pieces: SearchPiece[] = []
  for (let start = 0; start < products.length; start += pieceLength) {
    const part = products.slice(start, start + pieceLength)
    const before = known[pieces.length]
    const isKnown = before?.products.length === part.length && part.every((item, at) => item === before.products[at])
    pieces.push(isKnown ? before : joined(part))
  }
  return pieces
}

function joined(products: ListedProduct[]): SearchPiece {
  const texts = products.map(({ searchText }) => searchText)
  let end = -1
  return {
    products,
    text: texts.join('\n'),
    ends: texts.map(({ length }) => (end += length + 1)),
  }
}

/** The products whose text holds every word, of which there is at least one, in the order of the list. */
export function findInPieces(pieces: SearchPiece[], words: string[]): ListedProduct[] {
  const [longest = ''] = words.toSorted((a, b) => b.length - a.length)
  const found: ListedProduct[] = []
  for (const { products, text, ends } of pieces) {
    let index = 0
    for (let place = text.indexOf(longest); place >= 0; place = text.indexOf(longest, ends[index++])) {
      while (ends[index]! < place) index++
      const start = index > 0 ? ends[index - 1]! + 1 : 0
      if (words.length === 1 || matchesSearch(text.slice(start, ends[index]), words)) found.push(products[index]!)
    }
  }
  return found
}

/** More are found sooner in the pieces. */
const mostNarrowed = 2000

/** Finds the same, letter by letter: what holds the next one is among what held those before, to which a step back returns. */
export function findOnwards(pieces: () => SearchPiece[]): (words: string[]) => ListedProduct[] {
  let steps: { text: string; found: ListedProduct[] }[] = []
  return words => {
    const text = words.join(' ')
    steps = steps.filter(step => text.startsWith(step.text))
    const last = steps.at(-1)
    if (last?.text === text) return last.found
    const found =
      last && last.found.length <= mostNarrowed
        ? last.found.filter(({ searchText }) => matchesSearch(searchText, words))
        : findInPieces(pieces(), words)
    steps.push({ text, found })
    return found
  }
}
