/*
 * Stores what customers asked for in vain and lists it with the stock that is there for each
 * request. A new request first passes through `RequestedArticles`, which turns it into whole boxes
 * of an article where it can find one. Listing joins the customer and the supplier order, then
 * deals out the sellable stock from the oldest request to the newest. Here requests are closed and
 * reopened; `OrderedRequests` marks them as ordered in the same table.
 */
import { and, desc, eq, isNull, not, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import type { ProductRepository } from '../../catalog/host/ProductRepository'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  CustomersTable,
  type MissingRequest,
  type MissingRequestsCompanion,
  MissingRequestsTable,
  StockMovementsTable,
  SupplierOrdersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { MissingRequestView } from '../MissingRequestView'
import { RequestedArticles } from './RequestedArticles'
import { SellableStock } from './SellableStock'

/**
 * As typed: blank texts come as empty strings, and `record` turns them into null.
 */
export interface NewMissingRequest {
  label: string
  productId: number | null
  /** In units of the product. */
  quantity: number
  customerId: number | null
  contactName: string
  phone: string
}

/**
 * `productId` can differ from the one passed in: a request for a tablet answers with the id of its
 * box.
 */
export interface RecordedRequest {
  id: number
  /** None outside the catalogue. */
  productId: number | null
}

/**
 * The list is cut after sorting by newest, so requests beyond this number are neither shown nor
 * given a share of the stock.
 */
const mostListed = 500

/** What customers asked for and the shop didn't have. */
export class MissingRequestRepository {
  private readonly sellable: SellableStock
  private readonly articles: RequestedArticles

  constructor(
    private readonly db: AppDatabase,
    private readonly products: ProductRepository,
  ) {
    this.sellable = new SellableStock(db)
    this.articles = new RequestedArticles(db, products)
  }

  /** The closed ones or all others, newest first. */
  list(closed = false): MissingRequestView[] {
    const { id, status, customerId, orderId } = MissingRequestsTable
    const { name, phone } = CustomersTable
    const isClosed = eq(status, 'closed')
    // Left joins, because a request may have no customer and no order; it must still be listed.
    const rows = this.db
      .select({
        request: MissingRequestsTable,
        customer: { name, phone },
        orderReference: SupplierOrdersTable.reference,
      })
      .from(MissingRequestsTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, customerId))
      .leftJoin(SupplierOrdersTable, eq(SupplierOrdersTable.id, orderId))
      .where(closed ? isClosed : not(isClosed))
      .orderBy(desc(id))
      .limit(mostListed)
      .all()
    // Holds the stock left over during one pass, so each listing needs a new one, called once per
    // request.
    const sellableFor = this.inOrderOfAsking()
    // Turned to oldest first, so that whoever asked first is served first, and turned back below
    // for display.
    const views = rows.toReversed().map(({ request, customer, orderReference }) => ({
      request: { ...request, status: missingStatusOf(request.status) },
      sellable: sellableFor(request),
      contactName: customer?.name ?? request.contactName,
      phone: request.phone ?? customer?.phone ?? null,
      orderReference,
    }))
    return views.toReversed()
  }

  /** What is there for one request after the other: the same goods are promised once. */
  private inOrderOfAsking() {
    // Stock left by product. The first request for a product reads the real figure, later ones
    // what the earlier left.
    const left = new Map<number, number>()
    return ({ productId, quantity, notifiedAt }: MissingRequest): number => {
      if (productId === null) return 0
      const sellable = left.get(productId) ?? this.sellable.sellableQuantity(productId)
      const isFetched = notifiedAt !== null && this.soldSince(productId, notifiedAt) >= quantity
      // Goods are set aside only if they cover the whole quantity and haven't been fetched. With 4
      // in stock and requests for 3, 3 and 1, the answers are 4, 1 and 1: the second takes
      // nothing. The answer is what was there before this request took its share.
      left.set(productId, sellable >= quantity && !isFetched ? sellable - quantity : sellable)
      return sellable
    }
  }

  /** Once as much has gone, whoever was told has come for it: nobody closes the request then. Less went to others. */
  private soldSince(productId: number, moment: Date): number {
    // Sales are journalled as negative quantities, hence the minus: -1 and -2 give 3. Without a
    // sale the sum is null and becomes 0; an aggregate without grouping yields one row even then.
    return this.db.get<{ quantity: number }>(sql`
      select coalesce(-sum(quantity), 0) as quantity from ${StockMovementsTable}
      where product_id = ${productId} and type = 'sale' and created_at >= ${moment}`)!.quantity
  }

  /** Answers which article is asked for, if the shop has it. */
  record({ label, productId, quantity, customerId, contactName, phone }: NewMissingRequest): RecordedRequest {
    const typedLabel = label.trim()
    if (!typedLabel) throw new Refused("Indiquez l'article demandé.")
    // Written as a negation so that NaN is refused too.
    if (!(quantity > 0)) throw new Refused('Indiquez la quantité.')
    // Label, product and quantity may all change here, so the insert takes them from `asked` and
    // not from the arguments.
    const asked = this.articles.articleFor({ label: typedLabel, productId, quantity })
    const id = this.db.insert(MissingRequestsTable, {
      ...asked,
      customerId,
      contactName: trimmedOrNull(contactName),
      phone: trimmedOrNull(phone),
      userId: currentUserId(),
    })
    return { id, productId: asked.productId }
  }

  /** For what was noted in other words than its article is called by. */
  chooseArticle(id: number, productId: number): void {
    const product = this.products.findLiveProduct(productId)
    if (!product) throw new Refused("Cet article n'existe plus.")
    // Only a request without an article may be given one. Afterwards its quantity counts boxes,
    // and converting it again would divide it twice.
    const isUnknown = and(eq(MissingRequestsTable.id, id), isNull(MissingRequestsTable.productId))
    const request = this.db.select().from(MissingRequestsTable).where(isUnknown).get()
    if (!request) throw new Refused("L'article de ce manquant a déjà été choisi.")
    // The noted quantity is read as units of the chosen product: 5 of a dose that comes 10 to a
    // box become 1 box.
    this.update(id, this.articles.articleFor({ label: product.name, productId, quantity: request.quantity }))
  }

  close(id: number): void {
    this.update(id, { status: 'closed', closedAt: new Date() })
  }

  reopen(id: number): void {
    // Without its order and open again, a request with an article counts in `openRequests` once
    // more. `notifiedAt` is left as it is.
    this.update(id, { status: 'open', orderId: null, closedAt: null })
  }

  /** The customer has been told that the article is there. */
  markNotified(id: number): void {
    // The moment matters as well as the fact: `soldSince` counts sales from here on, so marking
    // again starts that count anew.
    this.update(id, { notifiedAt: new Date() })
  }

  private update(id: number, changes: MissingRequestsCompanion): void {
    this.db.update(MissingRequestsTable, changes, eq(MissingRequestsTable.id, id))
  }
}

/**
 * The column holds plain text; any value but the two known ones is shown as open.
 */
function missingStatusOf(stored: string): MissingRequest['status'] {
  return stored === 'ordered' || stored === 'closed' ? stored : 'open'
}
