/*
 * Offers two ways to print labels for goods: as a PDF of label sheets, or as one long ticket on
 * the default receipt printer. The thermal way answers with a PrintResult whatever goes wrong
 * within its try block, while a failure to draw sheets reaches the caller as a rejection.
 */
import { sum } from '../../common/amounts'
import { formatCount } from '../../common/format'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { LabelItem, SheetFormat } from '../LabelFormat'
import type { PrintResult } from '../PrinterLink'
import { thermalLabels } from '../thermalLabels'
import type { PdfDocument, PdfDocuments } from './PdfDocuments'
import type { PrinterService } from './PrinterService'

/** Some ten rolls of paper: nobody means more, and their ticket would fill the memory. */
const mostThermalLabels = 20_000

/** Labels for the goods, on sheets or on the receipt printer. */
export class LabelCalls {
  constructor(
    private readonly documents: PdfDocuments,
    private readonly shop: ShopIdentity,
    private readonly printers: PrinterService,
  ) {}

  drawSheets(items: LabelItem[], format: SheetFormat): Promise<PdfDocument> {
    const { companyName } = this.shop.loadLogoConfig()
    return this.documents.draw('labels', { items, format, shopName: companyName }, 'Etiquettes')
  }

  async printThermalLabels(items: LabelItem[]): Promise<PrintResult> {
    const printer = this.printers.defaultReceiptPrinter()
    if (!printer) return { success: false, message: 'Aucune imprimante de tickets configurée' }
    // The labels are counted, not the items: two items of 10 000 each still pass, one label more
    // is refused. It comes before the ticket is built, as building it is what takes the memory.
    if (sum(items.map(({ count }) => count)) > mostThermalLabels)
      return { success: false, message: `Au plus ${formatCount(mostThermalLabels)} étiquettes à la fois` }
    try {
      const labels = thermalLabels(items, printer.paperSize)
      // The await matters: without it a rejected print would leave this method past the catch
      // below.
      return await this.printers.print(printer, labels, 'Étiquettes imprimées', 'Etiquettes')
    } catch (error) {
      return { success: false, message: `Erreur: ${(error as Error).message}` }
    }
  }
}
