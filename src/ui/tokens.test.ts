/*
 * Checks the colour helpers against the real text of theme.css: `var(` and `)` are cut off a
 * helper's result, and what the sheet declares for that variable is compared. A variable missing
 * there gives undefined, which fails the comparison. The last test compares helper results with
 * each other and needs no sheet.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import {
  accentColors,
  hueAccentColor,
  paletteColor,
  toneBackgroundColor,
  toneColor,
  toneColorPair,
  toneSolidColor,
} from './tokens'

const styleSheet = readFileSync(new URL('theme.css', import.meta.url), 'utf8')

/** What the style sheet gives the variable that a colour refers to. */
const styleValue = (color: string) => styleSheet.match(new RegExp(`${color.slice(4, -1)}: (.+);`))?.[1]

// For example, `toneColorPair('warn')` leads to the declaration of `--tone-warn-ink`.
test('tones and hues have their own ink, tint and solid', () => {
  expect([toneColorPair('warn'), toneBackgroundColor('warn'), toneSolidColor('warn')].map(styleValue)).toEqual([
    'light-dark(#8a4b00, #fcd34d)',
    'light-dark(#fef1d6, #f59e0b29)',
    '#b45309',
  ])
  expect([paletteColor('slate'), toneColor('slate'), hueAccentColor('slate')].map(styleValue)).toEqual([
    'light-dark(#475569, #cbd5e1)',
    'light-dark(#eaedf2, #94a3b829)',
    'light-dark(#475569, #64748b)',
  ])
})

test('a tone goes before a hue', () => {
  expect(accentColors('rose').ink).toBe(paletteColor('rose'))
  expect(accentColors('rose', 'err').ink).toBe(toneColorPair('err'))
})
