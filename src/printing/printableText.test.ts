/*
 * Checks which signs printableText drops or joins, and where it lets a line break.
 */
import { expect, test } from 'vitest'
import { printableText } from './printableText'

test('documents show what their font has', () => {
  expect(printableText('Cre\u0300me 🌿 « Bébé » ❤️ \u202a50 €\u202c ✔ \ufb02acon 👩🏽‍⚕️ !')).toBe(
    'Crème « Bébé » ❤ 50 € flacon !',
  )
})

test('a long word breaks anywhere, the size of a pack nowhere', () => {
  // At 40 characters it passes the limit of 30, so it may break anywhere, while "80/480" stays
  // whole.
  const address = 'pharmacie.du.plateau.abidjan@example.com'
  expect(printableText(`Sirop 80/480 mg, ${address}`)).toEqual({
    text: ['Sirop ', { text: '80/480', noWrap: true }, ' mg, ', { text: address, wordBreak: 'break-all' }, ''],
  })
})
