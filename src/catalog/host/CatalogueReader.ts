import { type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import {
  CategoriesTable,
  MedicinesTable,
  PriceTypesTable,
  ProductBatchesTable,
  ProductPacksTable,
  ProductPricesTable,
  ProductReviewsTable,
  ProductsTable,
  ProductVariantsTable,
  StockTable,
  TaxRatesTable,
  UnitsTable,
} from '../../data/db/tables'
import { isUsableLot, SellableStock } from '../../stock/host/SellableStock'
import { type CatalogueLookups, type CatalogueRows, productBundles } from '../CatalogueRows'
import type { ProductBundle } from '../ProductBundle'

/** Of a row of `products`. */
export const isOnSale = sql`is_active and deleted_at is null`

/** Reads products with all that belongs to them, in one statement however many they are. */
export class CatalogueReader {
  private readonly sellable: SellableStock

  constructor(private readonly db: AppDatabase) {
    this.sellable = new SellableStock(db)
  }

  /** Of a product in any state: the caller looks at `isActive` and `isDeleted`. */
  loadProductBundle(id: number, withCosts = true): ProductBundle | undefined {
    return productBundles(this.rows(sql`= ${id}`, withCosts), this.lookups())[0]
  }

  loadProductBundles(ids: number[], withCosts: boolean): ProductBundle[] {
    return productBundles(this.rows(amongIds(ids), withCosts), this.lookups())
  }

  lookups(): CatalogueLookups {
    return {
      categories: this.db.select().from(CategoriesTable).all(),
      units: this.db.select().from(UnitsTable).all(),
      taxRates: this.db.select().from(TaxRatesTable).all(),
      priceTypes: this.db.select().from(PriceTypesTable).all(),
    }
  }

  /** `which` ends a condition on the products' ids: "= 12", "in (select …)". Without costs, theirs are 0. */
  rows(which: SQL, withCosts: boolean): CatalogueRows {
    const row = this.db.get<{ json: Uint8Array }>(sql`
      select cast(json_group_array(json_array(
        id, name, sku, barcode, category_id, unit_id, tax_rate_id, image,
        is_active, deleted_at is not null, is_featured, track_stock, tracks_batches, iif(${withCosts}, cost_price, 0), low_stock_threshold,
        coalesce((select sum(quantity) from ${StockTable} where ${ofProduct}), 0),
        (select json_group_array(json_array(price_type_id, price) order by id)
          from ${ProductPricesTable} where ${ofProduct}),
        (select json_group_array(json_array(id, name) order by id)
          from ${ProductVariantsTable} where ${ofProduct} and is_active),
        (select json_array(dci, dosage, form, laboratory, prescription_list, storage, reimbursable, reference_price)
          from ${MedicinesTable} where ${ofProduct}),
        exists (select 1 from ${ProductReviewsTable} where ${ofProduct}),
        (${lots()}),
        iif(exists (select 1 from ${ProductPricesTable} where ${ofProduct} and price_type_id = 1), null, cost_price),
        exists (
          select 1 from ${ProductPacksTable} join ${ProductsTable} unit on unit.id = product_id
          where parent_id = ${ProductsTable.id} and unit.deleted_at is null
        )
      )) as blob) as json
      from ${ProductsTable} where id ${which}`)
    return { json: row!.json, openableUnits: this.sellable.openableUnitsByProduct(which) }
  }
}

const ofProduct = sql`product_id = ${ProductsTable.id}`

/**
 * What is usable and what has expired, then the number and date of the usable lot that goes first. Of a product that no
 * longer follows its lots they tell nothing.
 */
function lots(): SQL {
  const isUsable = isUsableLot()
  // Beside min(), SQLite takes a column from the row where the smallest value stands. Undated lots go last.
  return sql`
    select json_array(
      sum(iif(${isUsable}, quantity, 0)), sum(iif(${isUsable}, 0, quantity)), batch_number, expiry_date,
      min(iif(${isUsable}, coalesce(expiry_date, 1e12 + id), null))
    ) from ${ProductBatchesTable} where ${ofProduct} and quantity > 0 and tracks_batches`
}
