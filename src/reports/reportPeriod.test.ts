/*
 * Checks that each preset, read on a given day, starts at midnight of its first day and ends at
 * 23:59 of its last, and that its subtitle names those days.
 */
import { expect, test } from 'vitest'
import { formatDateTime } from '../common/format'
import { customPeriod, periodSubtitle, presetPeriod } from './reportPeriod'

// The week is read on a Monday, when it is one day long, and on a Sunday, which still belongs to
// the Monday before.
test.each([
  ['today', '2026-05-14T10:00', '14/05/2026', '14/05/2026', "Aujourd'hui (14/05/2026)"],
  ['yesterday', '2026-03-01T00:30', '28/02/2026', '28/02/2026', 'Hier (28/02/2026)'],
  ['week', '2026-05-11T10:00', '11/05/2026', '11/05/2026', 'Cette semaine (11/05/2026)'],
  ['week', '2026-05-17T10:00', '11/05/2026', '17/05/2026', 'Cette semaine (11/05/2026 – 17/05/2026)'],
  ['month', '2026-05-14T10:00', '01/05/2026', '14/05/2026', 'Ce mois (01/05/2026 – 14/05/2026)'],
  ['last_month', '2026-01-31T10:00', '01/12/2025', '31/12/2025', 'Mois dernier (01/12/2025 – 31/12/2025)'],
  ['year', '2026-05-14T10:00', '01/01/2026', '14/05/2026', 'Cette année (01/01/2026 – 14/05/2026)'],
] as const)('%s, on %s', (preset, now, first, last, subtitle) => {
  const period = presetPeriod(preset, new Date(now))
  expect([period.from, period.to].map(formatDateTime)).toEqual([`${first} 00:00`, `${last} 23:59`])
  expect(periodSubtitle(period)).toBe(subtitle)
})

test('days of one’s own name themselves', () => {
  const period = customPeriod(new Date('2025-03-01T00:00'), new Date('2025-03-15T00:00'))
  expect(periodSubtitle(period)).toBe('01/03/2025 – 15/03/2025')
  // The end was given as midnight; it becomes the day's last second, without milliseconds.
  expect(period.to).toEqual(new Date('2025-03-15T23:59:59'))
})
