/*
 * Runs a series of edits through `PrinterCalls` on a test database and checks that each works on
 * the stored list, not on the copy a page holds.
 */
import { expect, test, vi } from 'vitest'
import { testDatabase } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import type { BluetoothChannel } from './BluetoothChannel'
import { PrinterCalls } from './PrinterCalls'
import { PrinterService } from './PrinterService'
import { ReceiptPrintJobs } from './ReceiptPrintJobs'
import { somePrinter } from './testPrinter'

test('every change is made to the list as it is stored', async () => {
  const db = testDatabase()
  const bluetooth = { disconnect: vi.fn(async () => true) } as Partial<BluetoothChannel> as BluetoothChannel
  const preferences = new PreferencesStore(testFolder())
  const printers = new PrinterService(new SettingsRepository(db), preferences, () => ({ address: '' }), bluetooth)
  const calls = new PrinterCalls(db, printers, new ReceiptPrintJobs(printers))
  const { id: _, ...printer } = somePrinter()

  // Additions within one millisecond still get different ids: each is at least one above the
  // greatest stored.
  for (const name of ['A', 'B', 'C']) calls.add({ ...printer, name })
  const [a, b, c] = calls.list()
  calls.setDefault(a!.id)
  calls.setDefault(b!.id)
  // The form was opened while this one was the default.
  calls.change({ ...c!, name: 'Cuisine', role: 'kitchen', isDefault: true })
  calls.remove(a!.id)
  expect(calls.list().map(({ name, isDefault }) => [name, isDefault])).toEqual([
    ['B', true],
    ['Cuisine', false],
  ])
  expect(() => calls.change(a!)).toThrow('Cette imprimante a été supprimée.')
  // Three additions, two defaults, one change and one removal make seven. The refused change
  // throws before anything is saved, so it renews no link.
  await vi.waitFor(() => expect(bluetooth.disconnect).toHaveBeenCalledTimes(7))
  await printers.close()
  preferences.close()
})
