/*
 * Checks that folding keeps one letter for one letter, and which queries find a name and telephone
 * number.
 */
import { expect, test } from 'vitest'
import { foldSearchText, matchesSearch, searchableText, searchWords } from './foldSearchText'

test.each([
  ['Éphédrine', 'ephedrine'],
  ['Œ', 'o'],
  ['ÀÂÄÁÃÅÇÉÈÊËÍÌÎÏÑÓÒÔÖÕÚÙÛÜÝŸŒÆ', 'aaaaaaceeeeiiiinooooouuuuyyoa'],
  ['N’Guessan', "n'guessan"],
  [null, ''],
])('%s folds into "%s"', (text, folded) => {
  expect(foldSearchText(text)).toBe(folded)
})

// A query of digits alone is joined: "12 07" looks for 1207, which 071234 lacks. A blank query has
// no words and matches everything.
test.each([
  ['ibrahim ZONGO', true],
  ['zong ibr', true],
  ['zongo awa', false],
  ['07 12', true],
  ['0712', true],
  ['12 07', false],
  ['zongo 34', true],
  [' ', true],
])('"%s" finds Zongo Ibrahim, 07 12 34: %s', (query, found) => {
  expect(matchesSearch(searchableText(['Zongo Ibrahim', null, '07 12 34']), searchWords(query))).toBe(found)
})
