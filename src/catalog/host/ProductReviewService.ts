import { and, eq, inArray, isNull, sql } from 'drizzle-orm'
import { changed } from '../../app/host/events'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  ActivityLogsTable,
  CategoriesTable,
  type Medicine,
  MedicinesTable,
  type Product,
  type ProductReview,
  ProductReviewsTable,
  ProductsTable,
  StockTable,
} from '../../data/db/tables'
import { listLabel, type PrescriptionList, prescriptionListOf } from '../PrescriptionList'
import { MedicineRepository } from './MedicineRepository'
import { PackService } from './PackService'
import { ProductRepository } from './ProductRepository'

export interface PendingReview {
  review: Pick<ProductReview, 'reason' | 'suggestedList'>
  product: Pick<Product, 'id' | 'name' | 'sku' | 'barcode'>
  medicine: Pick<Medicine, 'dci' | 'dosage' | 'form' | 'prescriptionList'> | null
  categoryName: string | null
  stockQuantity: number
}

/** Products imported without their list, which aren't sold until somebody has said which it is. */
export class ProductReviewService {
  private readonly products: ProductRepository
  private readonly medicines: MedicineRepository
  private readonly packs: PackService

  constructor(private readonly db: AppDatabase) {
    this.products = new ProductRepository(db)
    this.medicines = new MedicineRepository(db)
    this.packs = new PackService(db)
  }

  /** Of these products, or of all: what is in stock first, then by name. */
  pendingReviews(productIds?: number[]): PendingReview[] {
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
      .where(and(isNull(deletedAt), productIds && inArray(productId, productIds)))
      .all()
    const sortNames = new Map(reviews.map(({ product }) => [product.id, product.name.toLowerCase()]))
    return reviews.sort(
      (a, b) =>
        Number(b.stockQuantity > 0) - Number(a.stockQuantity > 0) ||
        (sortNames.get(a.product.id)! < sortNames.get(b.product.id)! ? -1 : 1),
    )
  }

  /** Of these products and of the boxes that they come out of. */
  pendingAmong(productIds: number[]): PendingReview[] {
    const roots = productIds.flatMap(id => this.packs.rootProduct(id)?.id ?? [])
    return this.pendingReviews([...new Set([...productIds, ...roots])])
  }

  pendingReviewCount(): number {
    const row = this.db.get<{ pending: number }>(sql`
      select count(*) as pending from ${ProductReviewsTable}
      join ${ProductsTable} on ${ProductsTable.id} = product_id and deleted_at is null`)
    return row?.pending ?? 0
  }

  isPending(productId: number): boolean {
    return this.pendingReviews([productId]).length > 0
  }

  /** Says of these products which list they belong to; null: none of them is a medicine. */
  applyReview(productIds: number[], list: PrescriptionList | null, userId: number): void {
    this.db.transaction(() => {
      for (const id of productIds) {
        const product = this.products.productRowById(id)
        if (product) this.applyToProduct(product, list, userId)
      }
      this.db.afterCommit(() => {
        changed('reviews')
        changed('activity')
      })
    })
  }

  private applyToProduct({ id, name }: Product, list: PrescriptionList | null, userId: number): void {
    const oldMedicine = this.medicines.medicineOf(id)
    if (list) {
      this.medicines.setList(id, list)
      this.products.updateProduct(id, { tracksBatches: true }, false)
    } else this.medicines.deleteForProduct(id)
    this.db.delete(ProductReviewsTable, eq(ProductReviewsTable.productId, id))
    this.packs.syncPackChildren(id)
    const oldList = oldMedicine ? listLabel(prescriptionListOf(oldMedicine.prescriptionList)) : null
    this.db.insert(ActivityLogsTable, {
      activityUserId: userId,
      action: 'medicine_reviewed',
      model: 'products',
      modelId: id,
      oldValues: JSON.stringify({ list: oldList }),
      newValues: JSON.stringify({ name, list: listLabel(list) }),
    })
  }
}
