/*
 * Stores quotes with their lines, guards what may still be changed in them, and hands them to the
 * till or to the PDF documents. Saving merges the changes into the stored quote, validates the
 * result and demands a right if the client is let off more than was agreed. Converting passes the
 * agreed discount on to a cart and sets the quote to "selling", which blocks edits until an answer
 * from the client takes it back out. The stored status decides what these steps allow, so it is
 * read anew for each call.
 */
import { asc, desc, eq } from 'drizzle-orm'
import { agreedBefore, giveApproval } from '../../auth/host/approvals'
import { currentUserId, demandRight } from '../../auth/host/demandRight'
import { CatalogueReader } from '../../catalog/host/CatalogueReader'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { quoteService } from '../../catalog/houseArticles'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { roundHalfAway } from '../../common/roundHalfAway'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { nextYearlyReference } from '../../data/db/nextYearlyReference'
import { CustomersTable, type Quote, QuoteItemsTable, QuotesTable, SalesTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import {
  canBeSold,
  draftOf,
  type QuoteDetails,
  type QuoteDraft,
  type QuoteDraftLine,
  quoteDocument,
  quoteTotals,
  validateDraft,
} from '../Quote'
import { belowCatalogue } from './belowCatalogue'

/**
 * Older quotes drop out of the list, but can still be loaded by their id.
 */
const mostListed = 200

/** Offers to clients. They never leave this shop's database. */
export class QuoteRepository {
  private readonly products: ProductRepository
  private readonly catalogue: CatalogueReader

  constructor(
    private readonly db: AppDatabase,
    private readonly shop: ShopIdentity,
    private readonly documents: PdfDocuments,
  ) {
    this.products = new ProductRepository(db)
    this.catalogue = new CatalogueReader(db)
  }

  /** The newest first. */
  listQuotes(): QuoteDetails[] {
    const { createdAt, id, customerId } = QuotesTable
    return this.db
      .select({ quote: QuotesTable, customer: CustomersTable })
      .from(QuotesTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, customerId))
      .orderBy(desc(createdAt), desc(id))
      .limit(mostListed)
      .all()
      .map(row => ({ ...row, items: [] }))
  }

  loadQuote(id: number): QuoteDetails | null {
    const { reference, total } = SalesTable
    // Left joins keep a quote that has no client record or no sale; that part is then null.
    const row = this.db
      .select({ quote: QuotesTable, customer: CustomersTable, sale: { reference, total } })
      .from(QuotesTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, QuotesTable.customerId))
      .leftJoin(SalesTable, eq(SalesTable.id, QuotesTable.saleId))
      .where(eq(QuotesTable.id, id))
      .get()
    if (!row) return null
    const { quoteId, sortOrder } = QuoteItemsTable
    const items = this.db.select().from(QuoteItemsTable).where(eq(quoteId, id)).orderBy(asc(sortOrder)).all()
    return { ...row, items }
  }

  /** Without an id a new quote; of another, what is left out stays as it is. Answers the id. */
  save(id: number | undefined, changes: Partial<QuoteDraft>): number {
    // Reading the stored quote also refuses one that may no longer be changed, before anything is
    // written.
    const draft = { ...this.writtenSoFar(id), ...changes }
    const problem = validateDraft(draft)
    if (problem) throw new Refused(problem)
    // Has to run before the writes: it compares with the stored quote, and afterwards the new
    // discount would pass as agreed.
    if (this.newDiscount(id, changes) > 0) demandRight('pos.discount')
    const { customerId, customerName, validUntil, notes } = draft
    // The name is kept only for a client without a record; otherwise it becomes null and the
    // record alone names the client. The totals bring discountAmount with them, so the columns
    // come from the same draft.
    const values = {
      customerId,
      customerName: customerId === null ? customerName.trim() : null,
      validUntil,
      ...quoteTotals(draft),
      notes: trimmedOrNull(notes),
    }
    // A new quote gets its row first, because its lines need the id.
    const quoteId = id ?? this.insert(values)
    if (id !== undefined) this.db.update(QuotesTable, { ...values, updatedAt: new Date() }, eq(QuotesTable.id, id))
    // Without lines in the changes, the stored rows stay untouched.
    if (changes.lines) this.replaceLines(quoteId, changes.lines)
    return quoteId
  }

  /** What these changes let the client off, beside what had been agreed. */
  newDiscount(id: number | undefined, changes: Partial<QuoteDraft>): number {
    // A changed discount counts in full, not by its increase: from 500 to 600 gives 600, while an
    // unchanged one gives 0. Lines count by how much further they go below the catalogue, and
    // never below zero: two pieces at 100 off that become three add 100. For a new quote the
    // earlier side is empty, so everything counts.
    const before = this.writtenSoFar(id)
    const { discountAmount, lines } = { ...before, ...changes }
    const below = (lines: QuoteDraftLine[]) => belowCatalogue(this.catalogue, lines)
    const discount = discountAmount === before.discountAmount ? 0 : discountAmount
    return roundHalfAway(discount + Math.max(0, below(lines) - below(before.lines)))
  }

  private writtenSoFar(id: number | undefined): QuoteDraft {
    return draftOf(id === undefined ? undefined : this.openQuote(id))
  }

  /**
   * Replaces the whole set. The position in the array becomes sortOrder, from 0; it and quoteId
   * come after the spread, so they win over values a stored line brings along.
   */
  private replaceLines(quoteId: number, lines: QuoteDraftLine[]): void {
    this.db.delete(QuoteItemsTable, eq(QuoteItemsTable.quoteId, quoteId))
    for (const [sortOrder, line] of lines.entries())
      this.db.insert(QuoteItemsTable, { ...line, description: line.description.trim(), quoteId, sortOrder })
  }

  private insert(values: Partial<Quote>): number {
    // One date serves both the yearly number and the row, so the two can't fall in different years
    // around midnight.
    const createdAt = new Date()
    const reference = nextYearlyReference(this.db, QuotesTable.reference, 'DEV', createdAt)
    return this.db.insert(QuotesTable, { ...values, reference, userId: currentUserId(), createdAt })
  }

  /** What the client has answered, perhaps at the till: what they didn't buy there can be written anew. */
  setStatus(id: number, status: 'accepted' | 'refused' | 'cancelled'): void {
    // A quote at the till skips the check that would refuse it, which makes this the way back from
    // "selling". Converted and cancelled ones are still turned away.
    if (this.quote(id).quote.status !== 'selling') this.openQuote(id)
    this.update(id, { status })
  }

  /** Nothing more than a draft becomes "sent". */
  markSent(id: number): void {
    if (this.quote(id).quote.status === 'draft') this.update(id, { status: 'sent' })
  }

  /**
   * The quote becomes the content of a new cart, which has this key. Its discount was agreed when it was written.
   * Answers the article of each line: those that have none of their own are sold under one of the house.
   */
  convert(id: number, cartKey: string): { details: QuoteDetails; articles: ProductBundle[] } {
    // Read without the check for edits, since a quote that is already "selling" may fill another
    // cart.
    const details = this.quote(id)
    const { discountAmount } = details.quote
    if (!canBeSold(details.quote)) throw new Refused('Ce devis ne peut plus être vendu.')
    const userId = currentUserId()
    // The approval holds for this cart and up to this amount: with 500 agreed, 501 in the same
    // cart isn't covered.
    const deed = { key: cartKey, amount: roundHalfAway(discountAmount) }
    if (discountAmount > 0) giveApproval(this.db, userId, 'pos.discount', agreedBefore, deed)
    this.update(id, { status: 'selling' })
    const articleOf = (productId: number | null) =>
      productId === null ? undefined : this.catalogue.loadProductBundle(productId, false)
    // Looked up only when a line needs it: one without an article, or one whose article yields no
    // bundle.
    const service = () => articleOf(this.products.houseServiceId(quoteService))!
    // One article for each line, in the same order, so the caller can pair them by index.
    const articles = details.items.map(({ productId }) => articleOf(productId) ?? service())
    const deleted = articles.find(({ product }) => product.isDeleted)
    if (deleted)
      throw new Refused(`« ${deleted.product.name} » a été supprimé du catalogue : remplacez-le dans le devis.`)
    return { details, articles }
  }

  /**
   * The status isn't looked at, so a sold or cancelled quote can be drawn too. A proforma keeps
   * the quote's number and differs in its kind and in the name passed on.
   */
  async draw(id: number, kind: 'quote' | 'proforma'): Promise<PdfDocument> {
    const details = this.quote(id)
    const { reference } = details.quote
    const data = { document: quoteDocument(details, kind), header: this.shop.loadDocumentHeader() }
    return this.documents.draw('commercial', data, kind === 'proforma' ? `Proforma ${reference}` : reference)
  }

  private quote(id: number): QuoteDetails {
    const details = this.loadQuote(id)
    if (!details) throw new Refused('Devis introuvable')
    return details
  }

  /** Another window may have sold it meanwhile. */
  private openQuote(id: number): QuoteDetails {
    // A refused quote passes, so it can be rewritten or accepted after all.
    const details = this.quote(id)
    const { quote } = details
    if (quote.status === 'selling' || quote.status === 'converted')
      throw new Refused("Ce devis a été transformé en vente : il n'est plus modifiable.")
    if (quote.status === 'cancelled') throw new Refused("Ce devis est annulé : il n'est plus modifiable.")
    return details
  }

  private update(id: number, changes: Partial<Quote>): void {
    this.db.update(QuotesTable, { ...changes, updatedAt: new Date() }, eq(QuotesTable.id, id))
  }
}
