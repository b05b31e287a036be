import { eq } from 'drizzle-orm'
import type { Cart } from '../../cart/Cart'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Quote, QuoteItemsTable, QuotesTable, type Sale } from '../../data/db/tables'
import { Refused } from '../../link/Refused'

/** A quote is sold once, however many carts it has filled. */
export class QuoteStep implements SaleStep {
  constructor(private readonly db: AppDatabase) {}

  question({ cart }: SaleInHand): undefined {
    const quote = this.quoteOf(cart)
    if (quote?.status === 'converted')
      throw new Refused(`Le devis ${quote.reference} a déjà été vendu : videz le panier pour une autre vente.`)
  }

  record({ cart }: SaleInHand, { id: saleId }: Sale): undefined {
    const quote = this.quoteOf(cart)
    const sold = { status: 'converted', saleId, updatedAt: new Date() } as const
    if (quote) this.db.update(QuotesTable, sold, eq(QuotesTable.id, quote.id))
  }

  private quoteOf({ items }: Cart): Quote | undefined {
    const itemId = items.find(({ quoteItemId }) => quoteItemId !== undefined)?.quoteItemId
    if (itemId === undefined) return undefined
    return this.db
      .select({ quote: QuotesTable })
      .from(QuoteItemsTable)
      .innerJoin(QuotesTable, eq(QuotesTable.id, QuoteItemsTable.quoteId))
      .where(eq(QuoteItemsTable.id, itemId))
      .get()?.quote
  }
}
