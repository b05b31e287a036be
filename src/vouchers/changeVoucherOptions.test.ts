/*
 * Checks which vouchers are offered: 1500 with at most 500 leaves no coins, so the 500 beyond the
 * whole thousand is offered.
 */
import { expect, test } from 'vitest'
import { changeVoucherOptions } from './changeVoucherOptions'

test.each([
  [0, 500, []],
  [3, 500, [3]],
  [300, 500, [300]],
  [500, 500, [500]],
  [1250, 500, [250]],
  [1500, 500, [500]],
  [2000, 500, []],
  [700, 1000, [200, 700]],
  [1250, 200, []],
])('a change of %i with vouchers up to %i offers %j', (change, voucherMax, options) => {
  expect(changeVoucherOptions(change, voucherMax)).toEqual(options)
})
