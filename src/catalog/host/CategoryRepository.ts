/*
 * Reads and writes category rows, and queues what has to be synchronised along with each local
 * write. A deletion only sets deletedAt: liveCategory filters on it, while the slug search looks
 * at all rows. Products refer to a category by categoryId, and liveProductIds serves both the
 * count and the deletion, so the two agree on which products belong to it.
 */
import { and, eq, isNull } from 'drizzle-orm'
import { firstFree } from '../../common/firstFree'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { queueRowDelete, queueRowInsert, queueRowUpdate } from '../../data/db/syncQueue'
import { type CategoriesCompanion, CategoriesTable, type Category, ProductsTable } from '../../data/db/tables'
import { longestSlug, slugify } from '../slugify'

export class CategoryRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Deleted categories keep their slug, so theirs are taken too. */
  uniqueSlug(name: string): string {
    const { id, slug } = CategoriesTable
    const isTaken = (candidate: string) =>
      this.db.select({ id }).from(CategoriesTable).where(eq(slug, candidate)).get() !== undefined
    // When "soins-beaute" is taken, the next one tried is "soins-beaute-2"; the ending counts
    // towards longestSlug.
    return firstFree(slugify(name), longestSlug, isTaken)
  }

  insertCategory(values: typeof CategoriesTable.$inferInsert): number {
    const id = this.db.insert(CategoriesTable, values)
    queueRowInsert(this.db, 'categories', id)
    return id
  }

  updateCategory(id: number, changes: CategoriesCompanion): void {
    this.db.update(CategoriesTable, changes, eq(CategoriesTable.id, id))
    queueRowUpdate(this.db, 'categories', id)
  }

  /** None when it has been deleted. */
  liveCategory(id: number): Category | undefined {
    const isLive = and(eq(CategoriesTable.id, id), isNull(CategoriesTable.deletedAt))
    return this.db.select().from(CategoriesTable).where(isLive).get()
  }

  categoryProductCount(id: number): number {
    return this.liveProductIds(id).length
  }

  /** Its products stay on sale, without a category. */
  deleteCategory(id: number): void {
    // Has to come before the update below: the products are found by their categoryId, so once
    // that is null none would be found and none queued.
    for (const productId of this.liveProductIds(id)) {
      queueRowUpdate(this.db, 'products', productId, ['category_local_id'])
    }
    // Without a filter on deletedAt, so products already deleted lose the category too, although
    // they are not queued.
    this.db.update(ProductsTable, { categoryId: null }, eq(ProductsTable.categoryId, id))
    this.db.update(CategoriesTable, { deletedAt: new Date() }, eq(CategoriesTable.id, id))
    queueRowDelete(this.db, 'categories', id)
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
}
