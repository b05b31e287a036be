/*
 * Checks the bounds of a period through the label that is printed for them, and the search on one
 * made-up prescription.
 */
import { expect, test } from 'vitest'
import type { PrescriptionView } from './PrescriptionView'
import { matchesRegisterSearch, periodRange } from './RegisterSearch'
import { registerPeriodLabel } from './registerPage'

test('periods end with today', () => {
  const now = new Date(2025, 2, 3, 14)
  const labels = (['today', 'week', 'month', 'all'] as const).map(period =>
    registerPeriodLabel(periodRange(period, now)),
  )
  // Seven days count today, so the week reaches back over the end of February.
  expect(labels).toEqual([
    'Du 03/03/2025 au 03/03/2025',
    'Du 25/02/2025 au 03/03/2025',
    'Du 01/03/2025 au 03/03/2025',
    'Toutes les dates',
  ])
})

test.each([
  ['  ', true],
  ['dolip 1000', true],
  ['KONE dolip', true],
  ['dolip 500', false],
])('finds by every word, wherever it stands: %s', (query, found) => {
  // A blank query finds it, and KONE finds Koné; 500 stands in none of its texts.
  const view = {
    prescription: { number: 'ORD2503070001', patientName: 'Awa Koné', prescriberName: null },
    items: [{ productName: 'Doliprane 1000 mg' }],
    sale: null,
  } as unknown as PrescriptionView
  expect(matchesRegisterSearch(view, query)).toBe(found)
})
