/*
 * Pins both directions with the number 42, and that a wrong last digit is turned down.
 */
import { expect, test } from 'vitest'
import { formatInternalBarcode, internalBarcodeNumber } from './internalBarcode'

test('the shop has barcodes of its own', () => {
  expect(formatInternalBarcode(42)).toBe('2000000000428')
  expect(internalBarcodeNumber('2000000000428')).toBe(42)
  expect(internalBarcodeNumber('2000000000429')).toBeNull()
})
