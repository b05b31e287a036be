/*
 * Checks stored category colours against the hue they are drawn in, with grey and empty text
 * falling back to slate.
 */
import { expect, test } from 'vitest'
import { hueForColorHex } from './hueForColorHex'

// Pure red tones stand at 0 degrees: 25 from orange, 30 from rose.
test.each([
  ['#f97316', 'orange'],
  ['#f59e0b', 'amber'],
  ['#84cc16', 'lime'],
  ['#10b981', 'emerald'],
  ['#14b8a6', 'teal'],
  ['#06b6d4', 'cyan'],
  ['#0ea5e9', 'sky'],
  ['#6366f1', 'indigo'],
  ['#8b5cf6', 'violet'],
  ['#d946ef', 'fuchsia'],
  ['#ec4899', 'rose'],
  ['#64748b', 'slate'],
  ['#3b82f6', 'sky'],
  ['#ef4444', 'orange'],
  ['#808080', 'slate'],
  ['', 'slate'],
])('the colour %s is drawn in %s', (color, hue) => {
  expect(hueForColorHex(color)).toBe(hue)
})
