/*
 * Guards the sale of a cart that was filled from a quote, and closes the quote once it has been
 * sold. `question` refuses a quote that can't be sold and asks for the discount right when the
 * cart goes beyond what was quoted; `record` then marks the quote as converted, which is what
 * makes `question` refuse it the next time. Both find the quote in the database through the first
 * cart line that carries a quote item id.
 */
import { eq, inArray } from 'drizzle-orm'
import { authoriserOf } from '../../auth/host/demandRight'
import { type Cart, manualDiscount } from '../../cart/Cart'
import { CatalogueReader } from '../../catalog/host/CatalogueReader'
import type { Question } from '../../checkout/Question'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import { formatMoney } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Quote, QuoteItemsTable, QuotesTable, type Sale } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { belowCatalogue } from './belowCatalogue'

/** A quote is sold once, as it stands, however many carts it has filled. */
export class QuoteStep implements SaleStep {
  private readonly catalogue: CatalogueReader

  constructor(private readonly db: AppDatabase) {
    this.catalogue = new CatalogueReader(db)
  }

  question({ cart }: SaleInHand): Question | undefined {
    if (quotedLine(cart) === undefined) return
    const quote = this.quoteOf(cart)
    if (quote?.status === 'converted')
      throw new Refused(`Le devis ${quote.reference} a déjà été vendu : videz le panier pour une autre vente.`)
    // A quote item that is no longer in the table gives no quote at all, and is refused here too.
    if (quote?.status !== 'selling')
      throw new Refused('Le devis de ce panier a été repris depuis : videz le panier et transformez-le de nouveau.')
    const discount = this.discountBeyond(cart)
    if (discount === 0) return
    // The manual discount of the cart is added, so that the right is asked for the whole amount
    // and not only for the part beyond the quote.
    const amount = manualDiscount(cart) + discount
    if (authoriserOf('pos.discount', { key: cart.key, amount }) !== undefined) return
    return { kind: 'right', right: 'pos.discount', action: `Remise de ${formatMoney(amount)} sur un devis`, amount }
  }

  /** Its prices were agreed for the quantities that it names. */
  private discountBeyond({ items }: Cart): number {
    const { id, quantity } = QuoteItemsTable
    const ids = items.flatMap(({ quoteItemId }) => quoteItemId ?? [])
    const quoted = this.db.select({ id, quantity }).from(QuoteItemsTable).where(inArray(id, ids)).all()
    const agreed = new Map<number | undefined, number>(quoted.map(({ id, quantity }) => [id, quantity]))
    const beyond = items.flatMap(line => {
      // With 10 quoted and 12 in the cart, 2 are beyond. A line without a quote item falls back to
      // its own quantity, so it gives 0 and is left out, as is a line with fewer than were quoted.
      const quantity = line.quantity - (agreed.get(line.quoteItemId) ?? line.quantity)
      return quantity > 0 ? [{ ...line, quantity }] : []
    })
    return roundHalfAway(belowCatalogue(this.catalogue, beyond))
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
