import { and, eq, isNull } from 'drizzle-orm'
import { changed } from '../../app/host/events'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type CategoriesCompanion, CategoriesTable, ProductsTable } from '../../data/db/tables'
import { syncQueue } from '../../sync/host/syncQueue'
import { firstFree } from '../firstFree'
import { longestSlug, slugify } from '../slugify'

export class CategoryRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Deleted categories keep their slug, so theirs are taken too. */
  uniqueSlug(name: string): string {
    const { id, slug } = CategoriesTable
    const isTaken = (candidate: string) =>
      this.db.select({ id }).from(CategoriesTable).where(eq(slug, candidate)).get() !== undefined
    return firstFree(slugify(name), longestSlug, isTaken)
  }

  insertCategory(values: typeof CategoriesTable.$inferInsert): number {
    const id = this.db.insert(CategoriesTable, values)
    this.categoryChanged(id, true)
    return id
  }

  /** False when there is no such category, or no more. */
  updateCategory(id: number, changes: CategoriesCompanion): boolean {
    const isLive = and(eq(CategoriesTable.id, id), isNull(CategoriesTable.deletedAt))
    if (this.db.update(CategoriesTable, changes, isLive) === 0) return false
    this.categoryChanged(id, false)
    return true
  }

  categoryProductCount(id: number): number {
    return this.liveProductIds(id).length
  }

  /** Its products stay on sale, without a category. */
  deleteCategory(id: number): void {
    this.db.transaction(() => {
      const productIds = this.liveProductIds(id)
      this.db.update(ProductsTable, { categoryId: null }, eq(ProductsTable.categoryId, id))
      this.db.update(CategoriesTable, { deletedAt: new Date() }, eq(CategoriesTable.id, id))
      this.db.afterCommit(() => {
        changed('categories')
        changed('catalogue', productIds)
        const withoutCategory = new Map(productIds.map(id => [String(id), { category_local_id: null }]))
        syncQueue.current?.queueUpserts(withoutCategory, 'products')
        syncQueue.current?.queueDelete(String(id), 'categories')
      })
    })
  }

  private liveProductIds(categoryId: number): number[] {
    const { id, deletedAt } = ProductsTable
    const isLive = and(eq(ProductsTable.categoryId, categoryId), isNull(deletedAt))
    return this.db
      .select({ id })
      .from(ProductsTable)
      .where(isLive)
      .all()
      .map(row => row.id)
  }

  private categoryChanged(id: number, isNew: boolean): void {
    this.db.afterCommit(() => {
      changed('categories')
      syncQueue.current?.queueUpserts(this.payloadOf(id), 'categories', new Set(isNew ? [String(id)] : []))
    })
  }

  private payloadOf(id: number): Map<string, object> {
    const category = this.db.select().from(CategoriesTable).where(eq(CategoriesTable.id, id)).get()
    if (!category) return new Map()
    const payload = {
      name: category.name,
      slug: category.slug,
      description: category.description,
      color: category.color,
      icon: category.image,
      parent_local_id: category.parentId === null ? null : String(category.parentId),
      sort_order: category.sortOrder,
      is_active: category.isActive,
    }
    return new Map([[String(id), payload]])
  }
}
