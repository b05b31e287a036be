/*
 * Runs one restore for each row of a table, where saving the data in use first either works or
 * fails in a particular way. The fault in the row makes `create` reject, and its wording decides
 * whether the restore goes on without that copy or stops.
 */
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { Background } from '../../app/host/Background'
import { actingAs } from '../../auth/host/actingAs'
import { testDatabase } from '../../data/db/testDatabase'
import { testFolder } from '../../data/testFolder'
import type { BackupFolder } from './BackupFolder'
import { BackupService } from './BackupService'

const disk = 'Le disque est plein'

test.each([
  ['kept', undefined, { success: true, keepsReplaced: true }],
  ['damaged', 'les données de la caisse sont endommagées', { success: true, keepsReplaced: false }],
  ['no room left', disk, { success: false, message: `Sauvegarde impossible (${disk}) : rien n’a été remplacé.` }],
])('a restore says what became of the data that it replaces: %s', async (_, fault, result) => {
  const db = testDatabase()
  const documents = testFolder()
  const backups = {
    pathOf: (name: string) => join(documents, name),
    create: async () => (fault ? Promise.reject(new Error(fault)) : 'backup'),
  }
  // The copy lands where the service looks for the accounts next. Without a database there, the
  // restore would fail before it tries to save anything.
  const run = { unpackBackup: (_: string, target: string) => db.copyTo(target) }
  const service = new BackupService(
    backups as Partial<BackupFolder> as BackupFolder,
    { run } as Partial<Background> as Background,
    async () => undefined,
    { documents, temporary: documents },
  )
  expect(await actingAs(1, () => service.restoreBackup('backup'))).toMatchObject(result)
})
