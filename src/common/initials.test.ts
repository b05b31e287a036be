/*
 * Checks that initials ignore extra blanks, stop at two words and keep accents on capitals.
 */
import { expect, test } from 'vitest'
import { initials } from './initials'

test.each([
  ['Client comptoir', 'CC'],
  ['  awa  marie koné ', 'AM'],
  ['Utilisateur', 'U'],
  ['élodie', 'É'],
  ['  ', '?'],
])('%j has the initials %s', (name, letters) => {
  expect(initials(name)).toBe(letters)
})
