/*
 * Draws the invoice of a sale as a PDF. The invoice number is settled first, in a transaction of
 * its own; then the sale, the quote linked to it and the shop's header go to the document service
 * under that number. The number is stored on the sale's row, where a second print finds it again.
 */
import { eq } from 'drizzle-orm'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { nextYearlyReference } from '../../data/db/nextYearlyReference'
import { CustomersTable, QuotesTable, SalesTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import { buildSaleInvoiceDocument } from '../buildSaleInvoiceDocument'

export class SaleInvoices {
  private readonly sales: SaleRepository

  constructor(
    private readonly db: AppDatabase,
    private readonly shop: ShopIdentity,
    private readonly documents: PdfDocuments,
  ) {
    this.sales = new SaleRepository(db)
  }

  /** A sale keeps the number that its invoice got the first time, whatever becomes of the printing. */
  async draw(saleId: number): Promise<PdfDocument> {
    const number = this.db.transaction(() => this.assignInvoiceNumber(saleId))
    const document = buildSaleInvoiceDocument(this.sales.findSale(saleId)!, number, this.quoteOf(saleId))
    return this.documents.draw('commercial', { document, header: this.shop.loadDocumentHeader() }, number)
  }

  /**
   * Undefined when no quote points to the sale; the left join keeps a quote that names no
   * customer, with customer null.
   */
  private quoteOf(saleId: number) {
    return this.db
      .select({ quote: QuotesTable, customer: CustomersTable })
      .from(QuotesTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, QuotesTable.customerId))
      .where(eq(QuotesTable.saleId, saleId))
      .get()
  }

  private assignInvoiceNumber(saleId: number): string {
    const sale = this.sales.saleById(saleId)
    if (!sale) throw new Refused('Vente introuvable')
    // This comes before the check for cancellation: a sale that was invoiced and then cancelled
    // can still be printed, while one that had no number gets none once cancelled.
    if (sale.invoiceNumber) return sale.invoiceNumber
    if (sale.status === 'cancelled') throw new Refused('Cette vente est annulée.')
    const invoiceNumber = nextYearlyReference(this.db, SalesTable.invoiceNumber, 'FAC', new Date())
    this.db.update(SalesTable, { invoiceNumber }, eq(SalesTable.id, saleId))
    return invoiceNumber
  }
}
