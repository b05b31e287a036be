/*
 * Checks the wording and tone of the sync state, with a fixed present of 13 March 2026, 12:00.
 */
import { expect, test } from 'vitest'
import { lastSyncText, type SyncState, syncSummary, syncTone } from './SyncState'

// Months count from 0, so 2 is March. The exchange 30 seconds ahead of the present still reads as
// just now; 90 minutes are cut to 1h, and 30 hours to 1 day.
test.each([
  [null, 'Jamais synchronisé'],
  [new Date(2026, 2, 13, 12, 0, 30), "À l'instant"],
  [new Date(2026, 2, 13, 11, 1), 'Il y a 59 min'],
  [new Date(2026, 2, 13, 10, 30), 'Il y a 1h'],
  [new Date(2026, 2, 12, 6), 'Il y a 1 jours'],
  [new Date(2026, 2, 5, 12), 'Le 5/3/2026'],
])('a last exchange at %s reads %s', (lastSyncAt, text) => {
  expect(lastSyncText(lastSyncAt, new Date(2026, 2, 13, 12))).toBe(text)
})

test.each<[SyncState['status'], number, string, string]>([
  ['syncing', 4, 'Synchronisation…', 'brand'],
  ['offline', 0, 'Hors ligne', 'warn'],
  ['offline', 4, 'Hors ligne · 4 en attente', 'warn'],
  ['failed', 4, 'Échec', 'err'],
  ['success', 0, 'Synchronisé', 'ok'],
  ['idle', 4, '4 en attente', 'warn'],
])('%s with %i waiting is told as %s', (status, pendingCount, text, tone) => {
  const state: SyncState = { status, pendingCount, lastSyncAt: null, autoSyncEnabled: true }
  expect(syncSummary(state, 'Échec')).toBe(text)
  expect(syncTone(state)).toBe(tone)
})
