import { expect, test } from 'vitest'
import { foldSearchText } from './foldSearchText'

test.each([
  ['Éphédrine', 'ephedrine'],
  ['Œ', 'o'],
  ['ÀÂÄÁÃÅÇÉÈÊËÍÌÎÏÑÓÒÔÖÕÚÙÛÜÝŸŒÆ', 'aaaaaaceeeeiiiinooooouuuuyyoa'],
  ['N’Guessan', "n'guessan"],
  [null, ''],
])('%s folds into "%s"', (text, folded) => {
  expect(foldSearchText(text)).toBe(folded)
})
