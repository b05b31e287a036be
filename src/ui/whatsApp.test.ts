/*
 * Checks by a table of typed numbers which become digits with a country code and which null, then
 * that a link escapes its text.
 */
import { expect, test } from 'vitest'
import { normaliseWhatsAppPhone, whatsAppLink } from './whatsApp'

// '225080910' has nine digits, fewer than the eleven that let a leading 225 count as the country
// code, so it is taken as local and gets 225 again.
test.each([
  ['   ', null],
  ['07 08 09 10 11', '2250708091011'],
  ['08091011', '22508091011'],
  ['(07) 08-09-10-11', '2250708091011'],
  [' +33 6 12 34 56 78', '33612345678'],
  ['+1234567', null],
  ['0033612345678', '33612345678'],
  ['00123456', null],
  ['22508091011', '22508091011'],
  ['225080910', '225225080910'],
  ['070809101112', null],
  ['0708', null],
])('%j is the number %s', (typed, digits) => {
  expect(normaliseWhatsAppPhone(typed)).toBe(digits)
})

test('the link carries the text as it is', () => {
  expect(whatsAppLink(null, 'Bonjour')).toBe('https://wa.me/?text=Bonjour')
  // encodeURIComponent leaves brackets, apostrophes and exclamation marks as they are, while the
  // line break becomes %0A.
  expect(whatsAppLink('22508091011', "Reçu n° 1 & 2 (l'été)\nMerci !")).toBe(
    "https://wa.me/22508091011?text=Re%C3%A7u%20n%C2%B0%201%20%26%202%20(l'%C3%A9t%C3%A9)%0AMerci%20!",
  )
})
