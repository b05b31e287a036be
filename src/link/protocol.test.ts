/*
 * Sends values through `encode` and then `decode`, and checks what is left of them on the other
 * side.
 */
import { expect, test } from 'vitest'
import { decode, encode } from './protocol'

class RuleError extends Error {
  override name = 'RuleError'
}

test('plain data, dates, maps and errors cross as they are', () => {
  const rows = Array.from({ length: 3 }, (_, id) => ({ id, name: 'Doliprane à croquer', price: 1.5, category: null }))
  const message = { rows, at: new Date(1_700_000_000_123), stock: new Map([[7, 2.5]]), none: undefined }
  expect(decode(encode(message))).toEqual(message)

  // The class itself doesn't cross: what comes back is told apart by its name.
  const error = decode(encode(new RuleError('Stock insuffisant'))) as Error
  expect(error).toBeInstanceOf(Error)
  expect([error.name, error.message]).toEqual(['RuleError', 'Stock insuffisant'])
})
