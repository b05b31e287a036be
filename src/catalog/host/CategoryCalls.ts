import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import { CategoryRepository } from './CategoryRepository'

/** Of a category that exists, what is left out stays as it is. */
export interface CategoryDraft {
  /** None for a new category. */
  id?: number
  name?: string
  description?: string
  color?: string
}

const longestName = 100

export class CategoryCalls {
  private readonly categories: CategoryRepository

  constructor(db: AppDatabase) {
    this.categories = new CategoryRepository(db)
  }

  /** Products that have been deleted don't count. */
  productCount(id: number): number {
    return this.categories.categoryProductCount(id)
  }

  /** A new name leaves the slug as it is. */
  save({ id, ...changes }: CategoryDraft): void {
    const stored = id === undefined ? undefined : this.categories.liveCategory(id)
    if (id !== undefined && !stored) throw new Refused("Cette catégorie n'existe plus.")
    const { name = '', description, color } = { ...stored, ...changes }
    const values = { name: name.trim(), description: trimmedOrNull(description), color }
    if (!values.name) throw new Refused('Le nom est requis')
    if (values.name.length > longestName) throw new Refused(`Le nom ne peut pas dépasser ${longestName} caractères`)
    if (stored) this.categories.updateCategory(stored.id, { ...values, updatedAt: new Date() })
    else this.categories.insertCategory({ ...values, slug: this.categories.uniqueSlug(values.name) })
  }

  delete(id: number): void {
    this.categories.deleteCategory(id)
  }
}
