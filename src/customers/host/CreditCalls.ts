/*
 * Gathers what can be done with customers' credits behind one class. Whatever only reads goes to a
 * `CreditService` built on the same database, while payments and their revocation go to the
 * `SaleRepository`, which also has to bring the sale, the customer's balance and the drawer up to
 * date. Statements are read from the service first and then written out as a message or drawn as a
 * PDF under the shop's name.
 */
import { currentUserId } from '../../auth/host/demandRight'
import type { RevocablePayment, SaleRepository } from '../../checkout/host/SaleRepository'
import type { PaymentInput } from '../../checkout/Tender'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { Payment } from '../../data/db/tables'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import { statementWhatsAppText } from '../AccountStatement'
import type { CreditSale, CreditSummary } from '../CreditSale'
import type { CreditSituation } from '../CreditSituation'
import { CreditService } from './CreditService'

/** What customers owe: to be seen, told, and paid. */
export class CreditCalls {
  private readonly credits: CreditService

  constructor(
    db: AppDatabase,
    private readonly sales: SaleRepository,
    private readonly shop: ShopIdentity,
    private readonly documents: PdfDocuments,
  ) {
    this.credits = new CreditService(db)
  }

  situation(customerId: number): CreditSituation {
    return this.credits.situation(customerId)
  }

  creditSummary(search?: string): CreditSummary {
    return this.credits.creditSummary(search)
  }

  creditSales(search: string, from: number, count: number): CreditSale[] {
    return this.credits.creditSales(search, from, count)
  }

  creditSalesOfCustomer(customerId: number): CreditSale[] {
    return this.credits.creditSalesOfCustomer(customerId)
  }

  /**
   * The payment is recorded under whoever is acting at that moment, so a user must be known when
   * this is called. Cash goes into that user's open drawer and is refused without one.
   */
  pay(saleId: number, payment: PaymentInput): Payment {
    return this.sales.recordCreditPayment(saleId, payment, currentUserId())
  }

  /** Those that can still be taken back. */
  revocablePayments(saleId: number): RevocablePayment[] {
    return this.sales.revocablePayments(saleId)
  }

  /**
   * The sale is passed along with the payment because its later returns decide whether the payment
   * can still be taken back. A second attempt on the same payment throws.
   */
  revokePayment(saleId: number, paymentId: number): void {
    this.sales.revokePayment(saleId, paymentId)
  }

  statementWhatsAppText(customerId: number): string {
    return statementWhatsAppText(this.credits.statement(customerId), this.shop.loadDocumentHeader().name)
  }

  /**
   * Draws the same statement that the message is made from, so both show the same balance. An
   * unknown customer throws before anything is drawn.
   */
  drawStatement(customerId: number): Promise<PdfDocument> {
    const statement = this.credits.statement(customerId)
    const { name, address, phone } = this.shop.loadDocumentHeader()
    const data = { statement, shop: { name, address, phone } }
    return this.documents.draw('statement', data, `Releve ${statement.situation.customer.name}`)
  }
}
