/*
 * Gathers the report tasks around one database. Sales figures are computed anew for each task, and
 * can be limited to one user; stock and dining figures always cover everybody.
 */
import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { writeWhole } from '../../data/writeWhole'
import { encode } from '../../link/protocol'
import { type ReportExport, reportCsv } from '../reportCsv'
import { mostProducts } from '../reportDocument'
import { byProfit } from '../SalesReport'
import type { Period } from './periodSales'
import { readDiningReport } from './readDiningReport'
import { readStockValue } from './readStockValue'
import { SalesReportService } from './SalesReportService'

/** What the reports read and write in the second thread. Without a `userId` everybody's sales count. */
export function reportTasks(db: AppDatabase) {
  const compute = (period: Period, userId?: number) => new SalesReportService(db).compute(period, userId)
  return {
    // Encoded here, so the caller receives the packed form and not the report object.
    packReport: (period: Period, userId?: number) => encode(compute(period, userId)),
    readStockValue: () => readStockValue(db),
    readDiningReport: (period: Period) => readDiningReport(db, period),
    // Only the product list is cut, to the first ones by profit; the other figures of the report
    // still cover all products. The caller adds the period itself.
    readPaperReport(period: Period, userId?: number): Omit<ReportExport, 'period'> {
      const report = compute(period, userId)
      const byProduct = byProfit(report.byProduct).slice(0, mostProducts)
      return { report: { ...report, byProduct }, stock: readStockValue(db) }
    },
    writeReportCsv(path: string, periodText: string, period: Period, userId?: number): void {
      // The whole text is ready before the folder is made, so a failing computation leaves nothing
      // on disk.
      const csv = reportCsv({ period: periodText, report: compute(period, userId), stock: readStockValue(db) })
      mkdirSync(dirname(path), { recursive: true })
      writeWhole(path, csv)
    },
  }
}
