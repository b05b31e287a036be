import { eq } from 'drizzle-orm'
import type { Cart } from '../../cart/Cart'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Quote, QuoteItemsTable, QuotesTable, type Sale } from '../../data/db/tables'
import { Refused } from '../../link/Refused'

/** A quote is sold once, as it stands, however many carts it has filled. */
export class QuoteStep implements SaleStep {
  constructor(private readonly db: AppDatabase) {}

  question({ cart }: SaleInHand): undefined {
    if (quotedLine(cart) === undefined) return
    const quote = this.quoteOf(cart)
    if (quote?.status === 'converted')
      throw new Refused(`Le devis ${quote.reference} a déjà été vendu : videz le panier pour une autre vente.`)
    if (quote?.status !== 'selling')
      throw new Refused('Le devis de ce panier a été repris depuis : videz le panier et transformez-le de nouveau.')
  }

  record({ cart }: SaleInHand, { id: saleId }: Sale): undefined {
    const quote = this.quoteOf(cart)
    const sold = { status: 'converted', saleId, updatedAt: new Date() } as const
    if (quote) this.db.update(QuotesTable, sold, eq(QuotesTable.id, quote.id))
  }

  private quoteOf(cart: Cart): Quote | undefined {
    const itemId = quotedLine(cart)
    if (itemId === undefined) return undefined
    return this.db
      .select({ quote: QuotesTable })
      .from(QuoteItemsTable)
      .innerJoin(QuotesTable, eq(QuotesTable.id, QuoteItemsTable.quoteId))
      .where(eq(QuoteItemsTable.id, itemId))
      .get()?.quote
  }
}

const quotedLine = ({ items }: Cart) => items.find(({ quoteItemId }) => quoteItemId !== undefined)?.quoteItemId
