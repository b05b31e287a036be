/*
 * Finds the id for a name or rate that the portal gives, and creates the row when there is none.
 * Names are compared in code, without regard to case or outer spaces, and the row with the lowest
 * id wins among equals. The default and price type lookups create nothing and may return
 * undefined.
 */
import { asc, eq, isNull } from 'drizzle-orm'
import { CategoryRepository } from '../../catalog/host/CategoryRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CategoriesTable, PriceTypesTable, TaxRatesTable, UnitsTable } from '../../data/db/tables'

/** The shop's own categories, units and taxes by the names that the portal gives them. What is missing is created. */
export class CatalogLookups {
  private readonly categories: CategoryRepository

  constructor(private readonly db: AppDatabase) {
    this.categories = new CategoryRepository(db)
  }

  categoryIdFor(text: string): number {
    const { id, name, deletedAt } = CategoriesTable
    const categories = this.db
      .select({ id, name })
      .from(CategoriesTable)
      .where(isNull(deletedAt))
      .orderBy(asc(id))
      .all()
    // Cut before comparing, so that a name of over 100 characters finds the category it created
    // last time.
    const wanted = text.slice(0, 100).trim()
    const known = categories.find(category => isSame(category.name, wanted))
    return known?.id ?? this.categories.insertCategory({ name: wanted, slug: this.categories.uniqueSlug(wanted) })
  }

  /** By name or symbol. */
  unitIdFor(text: string): number {
    const { id, name, symbol } = UnitsTable
    const units = this.db.select({ id, name, symbol }).from(UnitsTable).orderBy(asc(id)).all()
    const wanted = text.slice(0, 50).trim()
    const known = units.find(unit => isSame(unit.name, wanted) || isSame(unit.symbol, wanted))
    // The symbol is the start of the name: "comprimé effervescent" gives "comprimé e".
    return known?.id ?? this.db.insert(UnitsTable, { name: wanted, symbol: wanted.slice(0, 10) })
  }

  taxRateIdFor(percent: number): number {
    const { id, rate } = TaxRatesTable
    const rates = this.db.select({ id, rate }).from(TaxRatesTable).orderBy(asc(id)).all()
    // Rates are fractional numbers, so 18.0005 counts as 18 instead of creating a second rate.
    const known = rates.find(known => Math.abs(known.rate - percent) < 0.001)
    const name = percent === 0 ? 'Exonéré' : `TVA ${percent} %`
    return known?.id ?? this.db.insert(TaxRatesTable, { name, rate: percent })
  }

  /**
   * The unit with the lowest id; undefined while there are none.
   */
  defaultUnitId(): number | undefined {
    const { id } = UnitsTable
    return this.db.select({ id }).from(UnitsTable).orderBy(asc(id)).limit(1).get()?.id
  }

  defaultTaxRateId(): number | undefined {
    const { id, isDefault } = TaxRatesTable
    return this.db.select({ id }).from(TaxRatesTable).where(eq(isDefault, true)).limit(1).get()?.id
  }

  /** Those that are switched off too. */
  priceTypeId(slug: 'detail' | 'demi-gros' | 'gros'): number | undefined {
    const { id, slug: known } = PriceTypesTable
    return this.db.select({ id }).from(PriceTypesTable).where(eq(known, slug)).get()?.id
  }
}

/**
 * Only the stored name is trimmed here: callers pass a text that is trimmed already.
 */
const isSame = (name: string, text: string) => name.trim().toLowerCase() === text.toLowerCase()
