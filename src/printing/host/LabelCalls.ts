import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { LabelItem, SheetFormat } from '../LabelFormat'
import type { PrintResult } from '../PrinterLink'
import { thermalLabels } from '../thermalLabels'
import type { PdfDocument, PdfDocuments } from './PdfDocuments'
import type { PrinterService } from './PrinterService'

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
    try {
      return await this.printers.print(printer, thermalLabels(items, printer.paperSize), 'Étiquettes imprimées')
    } catch (error) {
      return { success: false, message: `Erreur: ${(error as Error).message}` }
    }
  }
}
