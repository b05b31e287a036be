import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { SyncedTable } from '../../data/db/ownTables'
import { drawPdf } from '../../printing/host/drawPdf'
import { countRecords, recordsBefore } from '../../sync/host/SyncPayloads'
import { unpackBackup, writeBackup } from '../../till/host/backupArchive'
import { documentLayouts } from '../documentLayouts'

/**
 * Work that would keep the till waiting, done in a thread of its own. It reads the shop's data, and writes none.
 * Arguments and answers are plain data.
 */
export const backgroundTasks = (db: AppDatabase) => ({
  drawDocument(name: string, data: unknown): Promise<Uint8Array> {
    const layouts: Record<string, (data: never) => TDocumentDefinitions> = documentLayouts
    return drawPdf(layouts[name]!(data as never))
  },
  writeBackup: (archive: string, appVersion: string) => writeBackup(db, archive, appVersion),
  unpackBackup,
  recordsBefore: (table: SyncedTable, before: number, count: number) => recordsBefore(db, table, before, count),
  countRecords: () => countRecords(db),
})

export type BackgroundTasks = ReturnType<typeof backgroundTasks>
