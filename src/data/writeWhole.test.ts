/*
 * Checks the clean-up after a failed write. On Linux, /dev/full answers writes with ENOSPC; the
 * removal takes the link, not the device.
 */
import { existsSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { testFolder } from './testFolder'
import { writeWhole } from './writeWhole'

test('nothing is left of a file that a full disk had no room for', () => {
  const file = join(testFolder(), 'photo')
  symlinkSync('/dev/full', file)
  expect(() => writeWhole(file, 'photo')).toThrow('ENOSPC')
  expect(existsSync(file)).toBe(false)
})
