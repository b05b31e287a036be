/*
 * Checks that searching joined texts gives the same products as searching each would, that
 * narrowing a search letter by letter changes nothing in the result, and that pieces are reused
 * when a list changes.
 */
import { expect, test } from 'vitest'
import { findInPieces, findOnwards, searchPieces } from './searchPieces'
import { listedProduct } from './sellingList'
import { testBundle } from './testBundle'

/**
 * At 250 a piece, 600 products make three pieces, the last with 100.
 */
const products = Array.from({ length: 600 }, (_, id) =>
  listedProduct(testBundle({ id, name: `Article ${id}`, sku: `S${id}`, barcode: id % 2 ? '34009' : null })),
)
const ids = (words: string[], list = products) =>
  findInPieces(searchPieces(list), words).map(({ bundle }) => bundle.product.id)

test('finds every product once, in whichever piece it is', () => {
  expect(ids(['a'])).toEqual(products.map(({ bundle }) => bundle.product.id))
  // Product 249 is the last of the first piece, where an error in the ends would show.
  expect(ids(['article249'])).toEqual([249])
  expect(ids(['99', 'art', 'article'])).toEqual([99, 199, 299, 399, 499, 599])
  expect(ids(['é'])).toEqual([])
})

test('finds the same letter by letter', () => {
  const pieces = searchPieces(products)
  const find = findOnwards(() => pieces)
  // Goes forward, back to an earlier step and over to unrelated words, so that kept steps are both
  // reused and dropped.
  for (const text of ['1', '12', '12 3', '12', '1 3', '12', 's', 's 5', 's1 5', 'zinc', 'z', 'a'])
    expect(find(text.split(' '))).toEqual(findInPieces(pieces, text.split(' ')))
})

test('makes anew only the pieces in which something has changed', () => {
  const known = searchPieces(products)
  // Index 300 lies in the second piece, which holds 250 to 499.
  const changed = products.with(300, listedProduct(testBundle({ id: 300, name: 'Zinc' })))
  const pieces = searchPieces(changed, known)
  expect(pieces.map((piece, index) => piece === known[index])).toEqual([true, false, true])
  expect(findInPieces(pieces, ['zinc'])).toHaveLength(1)
  expect(searchPieces(products.slice(0, 500), known)).toEqual(known.slice(0, 2))
})
