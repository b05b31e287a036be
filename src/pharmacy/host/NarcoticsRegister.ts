import { and, asc, eq, isNull, sql } from 'drizzle-orm'
import { formatQuantity } from '../../common/format'
import { quantityTolerance } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { MedicinesTable, ProductsTable, StockTable, UnitsTable } from '../../data/db/tables'
import type { NarcoticProduct } from '../NarcoticLedger'

/** What the shop must account for, unit by unit. The register is the stock's own journal. */
export class NarcoticsRegister {
  constructor(private readonly db: AppDatabase) {}

  /** By name, those that are switched off too; only some, if their ids are given. */
  products(among?: number[]): NarcoticProduct[] {
    const { productId, dci, dosage, form, prescriptionList } = MedicinesTable
    const { id, name, unitId, deletedAt } = ProductsTable
    return this.db
      .select({
        product: { id, name },
        medicine: { dci, dosage, form },
        stock: sql<number>`coalesce((
          select quantity from ${StockTable} where product_id = ${id} and variant_id is null
        ), 0)`,
        unitSymbol: UnitsTable.symbol,
      })
      .from(MedicinesTable)
      .innerJoin(ProductsTable, eq(id, productId))
      .leftJoin(UnitsTable, eq(UnitsTable.id, unitId))
      .where(and(eq(prescriptionList, 'narcotic'), isNull(deletedAt), among && sql`${productId} ${amongIds(among)}`))
      .orderBy(asc(name))
      .all()
  }

  /** Ordinary products may be sold below zero, these not: one sentence for each that the stock doesn't cover. */
  checkCart(quantities: Map<number, number>): string[] {
    return this.products([...quantities.keys()]).flatMap(({ product, stock }) => {
      const wanted = quantities.get(product.id) as number
      if (wanted <= stock + quantityTolerance) return []
      return `« ${product.name} » : ${formatQuantity(stock)} en stock pour ${formatQuantity(wanted)} au panier.`
    })
  }
}
