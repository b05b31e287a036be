/*
 * Binds each task to the thread's own database, so that callers pass nothing but ids, periods and
 * searches. The tasks that print a register read their rows first and draw afterwards, through the
 * same drawPdf as the other documents. Background takes its typed calls from the type at the end,
 * so a changed signature shows up at the callers when types are checked.
 */
import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { SyncedTable } from '../../data/db/ownTables'
import { buildNarcoticsRegisterPdf } from '../../pharmacy/buildNarcoticsRegisterPdf'
import { buildPrescriptionsRegisterPdf } from '../../pharmacy/buildPrescriptionsRegisterPdf'
import { NarcoticsRegister } from '../../pharmacy/host/NarcoticsRegister'
import { PrescriptionsRepository } from '../../pharmacy/host/PrescriptionsRepository'
import type { NarcoticLedger } from '../../pharmacy/NarcoticLedger'
import type { Period } from '../../pharmacy/Period'
import type { PrescriptionView } from '../../pharmacy/PrescriptionView'
import { mostShown, periodRange, type RegisterSearch } from '../../pharmacy/RegisterSearch'
import { orderTasks } from '../../purchasing/host/orderTasks'
import { DashboardService, type Viewer } from '../../reports/host/DashboardService'
import { reportTasks } from '../../reports/host/reportTasks'
import type { DocumentHeader } from '../../settings/host/ShopIdentity'
import { localCounts, recordsBefore } from '../../sync/host/SyncPayloads'
import { unpackBackup, writeBackup } from '../../till/host/backupArchive'

/**
 * Work that would keep the till waiting, done in a thread of its own. It reads the shop's data, and writes none.
 * Arguments and answers are plain data.
 */
export const backgroundTasks = (db: AppDatabase) => ({
  drawDocument,
  narcoticLedger(productId: number, period: Period): NarcoticLedger {
    return db.snapshot(() => new NarcoticsRegister(db).ledger(productId, period))
  },
  drawNarcoticsRegister(productId: number, period: Period, shop: DocumentHeader): Promise<Uint8Array> {
    // The snapshot ends with the reading: the slow drawing works on the finished ledger.
    const ledger = db.snapshot(() => new NarcoticsRegister(db).ledger(productId, period))
    return drawPdf(buildNarcoticsRegisterPdf(ledger, shop, period))
  },
  findPrescriptions(search: RegisterSearch): PrescriptionView[] {
    // The screen gets at most `mostShown` of the last ones, while the printed register below takes
    // all that the search finds.
    return db.snapshot(() => new PrescriptionsRepository(db).lastFound(search, mostShown))
  },
  drawPrescriptionsRegister(search: RegisterSearch, shop: DocumentHeader): Promise<Uint8Array> {
    const views = db.snapshot(() => new PrescriptionsRepository(db).allFound(search))
    return drawPdf(buildPrescriptionsRegisterPdf(views, shop, periodRange(search.period)))
  },
  writeBackup: (archive: string, appVersion: string) => writeBackup(db, archive, appVersion),
  unpackBackup,
  recordsBefore: (table: SyncedTable, before: number, count: number) => recordsBefore(db, table, before, count),
  localCounts: () => localCounts(db),
  loadDashboard: (viewer: Viewer) => new DashboardService(db).load(viewer),
  ...orderTasks(db),
  ...reportTasks(db),
})

/** What draws takes longer to load than the dashboard to be read: it comes with the first document. */
async function drawPdf(document: TDocumentDefinitions): Promise<Uint8Array> {
  // Node keeps a loaded module, so only the first document pays for this.
  const drawing = await import('../../printing/host/drawPdf')
  return drawing.drawPdf(document)
}

async function drawDocument(name: string, data: unknown): Promise<Uint8Array> {
  const { documentLayouts } = await import('../documentLayouts')
  const layouts: Record<string, (data: never) => TDocumentDefinitions> = documentLayouts
  // Being async, it turns a throw of the layout, or an unknown name, into a rejection, which the
  // catch below needs.
  const draw = async (data: unknown) => drawPdf(layouts[name]!(data as never))
  // A list, such as the lines of a text ticket, simply has no header and is drawn once.
  const { header } = data as { header?: DocumentHeader }
  // With a logo, any failure leads to a second drawing without it. If the logo was not the cause,
  // that one fails too, and its error reaches the caller.
  if (!header?.logo) return draw(data)
  // A picture that can't be drawn must not keep a customer from the invoice.
  return draw(data).catch(() => draw({ ...(data as object), header: { ...header, logo: null } }))
}

export type BackgroundTasks = ReturnType<typeof backgroundTasks>
