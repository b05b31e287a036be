/*
 * Builds a SyncController for a test, with a database, preferences and a client for the given
 * address, and returns the parts that a test needs to look into. A test can pass its own database
 * or preferences, for instance to share them between two controllers.
 */
import { onTestFinished, vi } from 'vitest'
import type { Background } from '../../app/host/Background'
import { backgroundTasks } from '../../app/host/backgroundTasks'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { testDatabase } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { ServerClient } from './ServerClient'
import { SyncController } from './SyncController'

/** For tests: a shop that exchanges with the server at this address. */
export function testSync(
  url: string,
  db: AppDatabase = testDatabase(),
  preferences = new PreferencesStore(testFolder()),
) {
  db.hasServer = true
  // Only run exists on this object, and the cast hides that from the compiler: code that reaches
  // for another member of Background finds undefined.
  const background = { run: backgroundTasks(db) } as unknown as Background
  const server = new ServerClient(url, 'key64', 'device-1')
  const refreshVouchers = vi.fn(async () => {})
  const sync = new SyncController(db, preferences, background, server, refreshVouchers)
  // Has to be registered while a test is running, so testSync can't be called at the top of a
  // module.
  onTestFinished(() => sync.stop())
  return { db, preferences, sync, refreshVouchers }
}
