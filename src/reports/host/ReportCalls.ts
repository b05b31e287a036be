import { join } from 'node:path'
import type { Background } from '../../app/host/Background'
import { readableSeller } from '../../auth/host/demandRight'
import { localText } from '../../data/db/localText'
import { offerFile } from '../../link/host/offeredFiles'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { DiningReport } from '../DiningReport'
import { periodSubtitle, type ReportPeriod } from '../reportPeriod'
import type { StockValue } from '../StockValue'

/** A file of the shop's device, and the id under which a page can read it for a moment. */
interface ExportedFile {
  path: string
  name: string
  id: string
}

/** What the shop has earned, on screen, on paper and for a spreadsheet. */
export class ReportCalls {
  constructor(
    private readonly background: Background,
    private readonly shop: ShopIdentity,
    private readonly documents: PdfDocuments,
    private readonly documentsFolder: string,
  ) {}

  /** Packed: unpacking that of a year here would keep the till waiting. The page does it with `decode`. */
  packedReport({ from, to }: Pick<ReportPeriod, 'from' | 'to'>): Promise<Uint8Array> {
    return this.background.run.packReport({ from, to }, readableSeller())
  }

  stockValue(): Promise<StockValue> {
    return this.background.run.readStockValue()
  }

  diningReport({ from, to }: Pick<ReportPeriod, 'from' | 'to'>): Promise<DiningReport> {
    return this.background.run.readDiningReport({ from, to })
  }

  async drawPdf(period: ReportPeriod): Promise<PdfDocument> {
    const { name: shopName } = this.shop.loadDocumentHeader()
    const read = await this.background.run.readPaperReport(period, readableSeller())
    const fileName = `Rapport ${period.label.replaceAll('/', '-')}`
    return this.documents.draw('report', { ...read, shopName, period: periodSubtitle(period) }, fileName)
  }

  async writeCsv(period: ReportPeriod): Promise<ExportedFile> {
    const second = localText(new Date()).slice(0, 19).replace(/[-:]/g, '').replace(' ', '_')
    const name = `rapport_${second}.csv`
    const path = join(this.documentsFolder, 'Korvalo', 'exports', name)
    await this.background.run.writeReportCsv(path, periodSubtitle(period), period, readableSeller())
    return { path, name, id: offerFile({ path, type: 'text/csv', name }) }
  }
}
