/*
 * Checks accents, a name without letters or digits, and the cut at 100 characters.
 */
import { expect, test } from 'vitest'
import { slugify } from './slugify'

test.each([
  ['Épicerie fine', 'epicerie-fine'],
  ['-- !? --', 'categorie'],
  ['a'.repeat(150), 'a'.repeat(100)],
])('%s gives the slug %s', (name, slug) => {
  expect(slugify(name)).toBe(slug)
})
