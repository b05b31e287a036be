/*
 * Keeps the open reviews of products and closes them with an answer. A row in ProductReviewsTable
 * is what makes a product pending; flagReview writes it, and clearReview or applyReview takes it
 * away. The reading methods leave out deleted products, and pendingAmong widens a list of products
 * to their boxes before it asks pendingReviews. An answer goes to the medicine record, then to the
 * units that come out of the box, then to the activity log.
 */
import { and, eq, isNull, sql } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { logActivity } from '../../auth/host/logActivity'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import {
  CategoriesTable,
  type Medicine,
  MedicinesTable,
  type Product,
  type ProductReview,
  ProductReviewsTable,
  ProductsTable,
  StockTable,
} from '../../data/db/tables'
import { climb, linksAbove } from '../../stock/host/packLinks'
import { listLabel, type PrescriptionList, prescriptionListFromName } from '../PrescriptionList'
import { MedicineRepository } from './MedicineRepository'
import { PackService } from './PackService'

export interface PendingReview {
  review: Pick<ProductReview, 'reason' | 'suggestedList'>
  product: Pick<Product, 'id' | 'name' | 'sku' | 'barcode'>
  /**
   * Null when the product has no medicine record, since that table is left-joined.
   */
  medicine: Pick<Medicine, 'dci' | 'dosage' | 'form' | 'prescriptionList'> | null
  categoryName: string | null
  stockQuantity: number
}

/** Products imported without their list, which aren't sold until somebody has said which it is. */
export class ProductReviewService {
  private readonly medicines: MedicineRepository
  private readonly packs: PackService

  constructor(private readonly db: AppDatabase) {
    this.medicines = new MedicineRepository(db)
    this.packs = new PackService(db)
  }

  /** Of these products, or of all: what is in stock first, then by name. */
  pendingReviews(productIds?: number[]): PendingReview[] {
    // Without productIds the second condition is undefined and `and` drops it, so all reviews come
    // back. An empty array is truthy and still filters. The stock is summed over the product's
    // stock rows, and is 0 when it has none.
    const { reason, suggestedList, productId } = ProductReviewsTable
    const { id, name, sku, barcode, deletedAt } = ProductsTable
    const { dci, dosage, form, prescriptionList } = MedicinesTable
    const reviews = this.db
      .select({
        review: { reason, suggestedList },
        product: { id, name, sku, barcode },
        medicine: { dci, dosage, form, prescriptionList },
        categoryName: CategoriesTable.name,
        stockQuantity: sql<number>`coalesce((select sum(quantity) from ${StockTable} where product_id = ${id}), 0)`,
      })
      .from(ProductReviewsTable)
      .innerJoin(ProductsTable, eq(id, productId))
      .leftJoin(MedicinesTable, eq(MedicinesTable.productId, id))
      .leftJoin(CategoriesTable, eq(CategoriesTable.id, ProductsTable.categoryId))
      .where(and(isNull(deletedAt), productIds && sql`${productId} ${amongIds(productIds)}`))
      .all()
    // Lower-cases each name once, rather than at each comparison of the sort.
    const sortNames = new Map(reviews.map(({ product }) => [product.id, product.name.toLowerCase()]))
    return reviews.sort(
      (a, b) =>
        Number(b.stockQuantity > 0) - Number(a.stockQuantity > 0) ||
        (sortNames.get(a.product.id)! < sortNames.get(b.product.id)! ? -1 : 1),
    )
  }

  /** Of these products and of the boxes that they come out of. */
  pendingAmong(productIds: number[]): PendingReview[] {
    // The parent of the last link climbed is taken as the box. A product without links yields an
    // empty array, which flatMap drops, and the Set keeps a box shared by several units from being
    // asked for twice.
    const links = linksAbove(this.db, productIds)
    const boxes = productIds.flatMap(id => climb(id, links).at(-1)?.parentId ?? [])
    return this.pendingReviews([...new Set([...productIds, ...boxes])])
  }

  pendingReviewCount(): number {
    // The join leaves out reviews of deleted products, so that the count agrees with the length of
    // pendingReviews().
    const row = this.db.get<{ pending: number }>(sql`
      select count(*) as pending from ${ProductReviewsTable}
      join ${ProductsTable} on ${ProductsTable.id} = product_id and deleted_at is null`)
    return row?.pending ?? 0
  }

  /**
   * Looks at the product's own review only. For a unit whose box is under review, pendingAmong is
   * the one to ask.
   */
  isPending(productId: number): boolean {
    return this.pendingReviews([productId]).length > 0
  }

  /** Keeps the product from being sold until somebody has said which list it is on. */
  flagReview(productId: number, reason: ProductReview['reason'], suggestedList: PrescriptionList | null = null): void {
    // One row per product: flagging again overwrites the reason and the suggested list, which
    // falls back to null when it is left out.
    const review = { productId, reason, suggestedList }
    this.db.upsert(ProductReviewsTable, review, [ProductReviewsTable.productId], review)
  }

  clearReview(productId: number): void {
    this.db.delete(ProductReviewsTable, eq(ProductReviewsTable.productId, productId))
  }

  /**
   * Says of these products which list they belong to; null: none of them is a medicine. One that is no longer under
   * review keeps its list.
   */
  applyReview(productIds: number[], list: PrescriptionList | null, userId: number): void {
    const { id, name, trackStock } = ProductsTable
    // Read before anything is written: setList would overwrite the old list that the journal
    // needs, and deleting the reviews would leave this join empty. Ids without a review drop out
    // here, and the steps below work from these rows only.
    const reviewed = this.db
      .select({ id, name, oldList: MedicinesTable.prescriptionList })
      .from(ProductsTable)
      .innerJoin(ProductReviewsTable, eq(ProductReviewsTable.productId, id))
      .leftJoin(MedicinesTable, eq(MedicinesTable.productId, id))
      .where(sql`${id} ${amongIds(productIds)}`)
      .all()
    const reviewedIds = reviewed.map(product => product.id)
    const areReviewed = (column: SQLiteColumn) => sql`${column} ${amongIds(reviewedIds)}`
    for (const product of reviewed) {
      // The string 'none' is truthy and goes to setList; only null removes the medicine record.
      if (list) this.medicines.setList(product.id, list)
      else this.medicines.deleteForProduct(product.id)
    }
    // Batches are switched on only for products whose stock is tracked. An answer of null leaves
    // the setting as it was.
    if (list) this.db.update(ProductsTable, { tracksBatches: true }, and(areReviewed(id), eq(trackStock, true)))
    this.db.delete(ProductReviewsTable, areReviewed(ProductReviewsTable.productId))
    // Must follow the writes above, because the units take over the list and the batch tracking
    // from their box.
    for (const boxId of this.packs.boxesAmong(reviewedIds)) this.packs.syncPackChildren(boxId)
    for (const product of reviewed) this.journalList(product, list, userId)
  }

  /** Who has said so stands in the shop's journal. */
  journalList(
    product: { id: number; name: string; oldList: string | null },
    list: PrescriptionList | null,
    userId: number,
  ): void {
    // Null stays null here, as listLabel(null) would give "Pas un médicament" and a product never
    // classified would look as if it had been answered.
    const oldList = product.oldList === null ? null : listLabel(prescriptionListFromName(product.oldList))
    logActivity(this.db, {
      action: 'medicine_reviewed',
      userId,
      model: 'products',
      modelId: product.id,
      oldValues: { list: oldList },
      newValues: { name: product.name, list: listLabel(list) },
    })
  }
}
