/*
 * Checks that a value the browser's storage can't take is still read back, from memory.
 */
import { expect, test, vi } from 'vitest'
import { pageStorage } from './pageStorage'

const full = () => {
  throw new Error('QuotaExceededError')
}

test.each([
  ['is full', { getItem: () => 'an older cart', setItem: full, removeItem: () => undefined }],
  ['is blocked', undefined],
])('the page keeps its cart when the browser’s storage %s', (_, storage) => {
  if (storage) vi.stubGlobal('sessionStorage', storage)
  pageStorage.setItem('cart', 'the cart')
  expect(pageStorage.getItem('cart')).toBe('the cart')
  vi.unstubAllGlobals()
})
