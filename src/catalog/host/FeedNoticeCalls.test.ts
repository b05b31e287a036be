/*
 * Runs announcements and a dismissal against notices that the whole module shares, so each
 * expectation builds on the steps before it.
 */
import { expect, test } from 'vitest'
import { announceImport, announceRestocks, FeedNoticeCalls } from './FeedNoticeCalls'

test('imports add up until somebody takes note of them; a pull without news changes nothing', () => {
  const notices = new FeedNoticeCalls()
  announceImport({ added: 2, updated: 0 })
  announceImport({ added: 0, updated: 0 })
  announceImport({ added: 1, updated: 4 })
  // Nothing was applied, so no restocked entry appears.
  announceRestocks({ references: ['R1'], appliedCount: 0, totalQuantity: 0 })
  expect(notices.current()).toEqual({ imported: { added: 3, updated: 4 } })
  notices.dismiss('imported')
  announceImport({ added: 1, updated: 0 })
  // Counting starts again from zero after the dismissal.
  expect(notices.current()).toEqual({ imported: { added: 1, updated: 0 } })
})
