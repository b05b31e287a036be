import { sql } from 'drizzle-orm'
import { showsCosts } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { firstScreen, portion } from '../../data/db/portions'
import { ProductPacksTable, ProductsTable } from '../../data/db/tables'
import type { CatalogueLookups, CatalogueRows } from '../CatalogueRows'
import type { ProductBundle } from '../ProductBundle'
import { CatalogueReader, isOnSale } from './CatalogueReader'
import { ProductRepository } from './ProductRepository'

/** What a page reads of the catalogue, for its own copy and beside it. */
export class CatalogueCalls {
  private readonly reader: CatalogueReader
  private readonly products: ProductRepository

  constructor(private readonly db: AppDatabase) {
    this.reader = new CatalogueReader(db)
    this.products = new ProductRepository(db)
  }

  /** The products that the till and the back office list first, ahead of all others. */
  opening(): { lookups: CatalogueLookups; products: CatalogueRows } {
    const first = sql`in (
      select * from (select id from ${ProductsTable} where ${isOnSale} order by is_featured desc, lower(name) limit ${firstScreen})
      union
      select * from (select id from ${ProductsTable} where ${isOnSale} order by name limit ${firstScreen})
    )`
    return { lookups: this.reader.lookups(), products: this.reader.rows(first, showsCosts()) }
  }

  lookups(): CatalogueLookups {
    return this.reader.lookups()
  }

  /** The next products on sale, by id, and the last of them; null when there are no more. */
  productsAfter(id: number): { products: CatalogueRows; last: number | null } {
    const next = sql`select id from ${ProductsTable} where ${isOnSale} and id > ${id} order by id limit ${portion}`
    const last = this.db.get<{ id: number | null }>(sql`select max(id) as id from (${next})`)
    return { products: this.reader.rows(sql`in (${next})`, showsCosts()), last: last?.id ?? null }
  }

  /** These products, if they are on sale, the sale units whose stock depends on them, and the boxes that they come out of. */
  productsWithUnits(ids: number[]): CatalogueRows {
    return this.reader.rows(
      sql`in (
      with recursive asked as (
        select id from ${ProductsTable} where id ${amongIds(ids)}
        union
        select product_id from ${ProductPacksTable} join asked on parent_id = asked.id
      )
      select id from ${ProductsTable} where ${isOnSale} and id in (
        select id from asked union select parent_id from ${ProductPacksTable} where product_id ${amongIds(ids)}
      )
    )`,
      showsCosts(),
    )
  }

  /** One product in any state, by id. */
  loadProductBundle(id: number): ProductBundle | undefined {
    return this.reader.loadProductBundle(id, showsCosts())
  }

  /** Several at once, in no order. */
  loadProductBundles(ids: number[]): ProductBundle[] {
    return this.reader.loadProductBundles(ids, showsCosts())
  }

  /** By scanned or typed code. An inactive product is found when no other has the code. */
  findProductByCode(code: string): ProductBundle | undefined {
    const product = this.products.findByCode(code)
    return product && this.reader.loadProductBundle(product.id, showsCosts())
  }
}
