/*
 * Checks the label and tone on either side of each limit, the last day of warning being the 90th.
 */
import { expect, test } from 'vitest'
import { lotStatusLabel } from './lotLabel'

test.each([
  [null, 'neutral', 'Sans date'],
  [new Date(2030, 2, 30), 'err', 'Périmé depuis 1 j (30/03/2030)'],
  [new Date(2030, 2, 31), 'err', "Périme aujourd'hui"],
  [new Date(2030, 3, 1), 'warn', 'Périme dans 1 j (01/04/2030)'],
  [new Date(2030, 5, 29), 'warn', 'Périme dans 90 j (29/06/2030)'],
  [new Date(2030, 5, 30), 'ok', 'Périme le 30/06/2030'],
])('a lot of %s is %s: %s', (expiryDate, tone, label) => {
  // Six in the evening of 31 March, as months start at 0: the hour must not change the days
  // counted.
  expect(lotStatusLabel({ expiryDate }, new Date(2030, 2, 31, 18))).toEqual({ label, tone })
})
