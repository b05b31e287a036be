import { and, eq, isNull } from 'drizzle-orm'
import type { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type MissingRequest, MissingRequestsTable } from '../../data/db/tables'
import { isCalled } from '../isCalled'
import { climb, linksAbove } from './packLinks'

type AskedArticle = Pick<MissingRequest, 'label' | 'productId' | 'quantity'>

/** Which article of the catalogue a customer's request is for. */
export class RequestedArticles {
  constructor(
    private readonly db: AppDatabase,
    private readonly products: ProductRepository,
  ) {}

  /** What is called exactly like an article is that article. Whole boxes are asked for: those can be ordered. */
  articleFor({ label, productId, quantity }: AskedArticle): AskedArticle {
    const meantId = productId ?? this.products.findCalled(label)?.id
    if (meantId === undefined) return { label, productId: null, quantity }
    const links = climb(meantId, linksAbove(this.db, [meantId]))
    const boxId = links.at(-1)?.parentId ?? meantId
    return {
      label: boxId === productId ? label : (this.products.productRowById(boxId)?.name ?? label),
      productId: boxId,
      quantity: links.reduce((quantity, { factor }) => Math.ceil(quantity / factor), quantity),
    }
  }

  /** What was noted before the article had a record, or this name, is asked for there from now on. */
  recogniseIn(productId: number): void {
    const { id, status, productId: known } = MissingRequestsTable
    const unknown = and(eq(status, 'open'), isNull(known))
    const product = this.products.productRowById(productId)!
    for (const request of this.db.select().from(MissingRequestsTable).where(unknown).all()) {
      if (isCalled(product, request.label))
        this.db.update(MissingRequestsTable, this.articleFor(request), eq(id, request.id))
    }
  }
}
