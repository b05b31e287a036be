/*
 * Stores promotions, picks those that can be used now, and keeps what each sale got from them.
 * When a sale uses a promotion, a row ties the two together and the promotion's use count goes up;
 * cancelling undoes both. What was taken off each line is kept apart, and `takenOff` reads it
 * back, or works it out from the promotion when no line of the sale has such a row. The use count
 * is what the usage limit is checked against, so it has to move together with the rows of the
 * sales.
 */
import { desc, eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { PromotedLinesTable, SalePromotionsTable } from '../../data/db/ownTables'
import {
  CategoriesTable,
  ProductsTable,
  type Promotion,
  PromotionsTable,
  type Sale,
  type SaleItem,
} from '../../data/db/tables'
import { discountFor, type PromotionRule, promotionRule, promotionShares } from '../PromotionRule'

/** What the editor of a promotion decides. */
export type PromotionDraft = Omit<
  Promotion,
  'id' | 'usageCount' | 'isActive' | 'promotionCreatedBy' | 'createdAt' | 'updatedAt'
>

export interface PromotionWithTargets {
  promotion: Promotion
  /** Of the product or category that it is for; none when that has gone. */
  productName: string | null
  categoryName: string | null
}

export interface PromotionStats {
  total: number
  /**
   * Switched on and not past its end; one that is yet to start or is used up counts as well.
   */
  active: number
  /**
   * Past its end, whether switched on or not.
   */
  expired: number
  /**
   * Summed over the promotions still in the table, less the uses that cancelled sales gave back.
   */
  uses: number
}

export class PromotionRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Those that may be used now, newest first. One whose last day is picked without a time ends as that day begins. */
  activePromotions(): PromotionRule[] {
    const { isActive, startDate, endDate, usageLimit, usageCount, createdAt, id } = PromotionsTable
    const now = new Date()
    // A missing date or limit makes its comparison null, which `ifnull` turns into true, so it
    // restricts nothing. With a limit of 1, a count of 0 passes and a count of 1 doesn't.
    return this.db
      .select()
      .from(PromotionsTable)
      .where(sql`${isActive} and ifnull(${startDate} <= ${now}, true) and ifnull(${endDate} >= ${now}, true)
        and ifnull(${usageCount} < ${usageLimit}, true)`)
      .orderBy(desc(createdAt), desc(id))
      .all()
      .map(promotionRule)
  }

  /** Newest first. */
  allPromotions(): PromotionWithTargets[] {
    const { createdAt, id, productId, categoryId } = PromotionsTable
    // Left joins, as a promotion for everything has no target and an inner join would drop it from
    // the list.
    return this.db
      .select({ promotion: PromotionsTable, productName: ProductsTable.name, categoryName: CategoriesTable.name })
      .from(PromotionsTable)
      .leftJoin(ProductsTable, eq(ProductsTable.id, productId))
      .leftJoin(CategoriesTable, eq(CategoriesTable.id, categoryId))
      .orderBy(desc(createdAt), desc(id))
      .all()
  }

  stats(): PromotionStats {
    // Without an end date the comparison is null; made false here, it lets `not` below count the
    // promotion as active instead of giving null.
    const isExpired = sql`ifnull(${PromotionsTable.endDate} < ${new Date()}, false)`
    // Without a `group by` there is exactly one row, even for an empty table, and `total` then
    // gives 0 where `sum` would give null.
    return this.db.get<PromotionStats>(sql`
      select count(*) as total, total(is_active and not ${isExpired}) as active, total(${isExpired}) as expired,
        total(usage_count) as uses
      from ${PromotionsTable}`)!
  }

  findByCode(code: string): Promotion | undefined {
    // Promotions that have ended or are switched off are found too, so their codes stay taken.
    return this.db.select().from(PromotionsTable).where(eq(PromotionsTable.code, code)).get()
  }

  create(draft: PromotionDraft, promotionCreatedBy: number): number {
    return this.db.insert(PromotionsTable, { ...draft, promotionCreatedBy })
  }

  /** False when there is no such promotion any more. */
  update(id: number, changes: Partial<PromotionDraft>): boolean {
    return this.db.update(PromotionsTable, { ...changes, updatedAt: new Date() }, eq(PromotionsTable.id, id)) > 0
  }

  setActive(id: number, isActive: boolean): void {
    this.db.update(PromotionsTable, { isActive, updatedAt: new Date() }, eq(PromotionsTable.id, id))
  }

  delete(id: number): void {
    this.db.delete(PromotionsTable, eq(PromotionsTable.id, id))
  }

  /** It has taken something off this sale. */
  countUse(promotionId: number, saleId: number): void {
    // `takeBackUse` and `probablyTakenOff` find the promotion of a sale by this row.
    this.db.insert(SalePromotionsTable, { promotionId, saleId })
    this.changeUsage(promotionId, 1)
  }

  /** In the order of the lines. */
  keepByLine(items: SaleItem[], discounts: number[]): void {
    // `discounts[index]` belongs to `items[index]`. Lines with nothing off get no row: of 0, 300
    // and 200, only the last two are kept.
    for (const [index, { id }] of items.entries())
      if (discounts[index]) this.db.insert(PromotedLinesTable, { saleItemId: id, discount: discounts[index] })
  }

  /** What a promotion took off the lines of a sale, by line. */
  takenOff(sale: Sale, items: SaleItem[]): Map<number, number> {
    const { saleItemId } = PromotedLinesTable
    const isTheirs = sql`${saleItemId} ${amongIds(items.map(({ id }) => id))}`
    const rows = this.db.select().from(PromotedLinesTable).where(isTheirs).all()
    // One row is enough to trust the rows: lines missing from the map then had nothing taken off.
    // A sale without a promotion comes this way too and gets an empty map.
    if (rows.length === 0) return this.probablyTakenOff(sale, items)
    return new Map(rows.map(({ saleItemId, discount }) => [saleItemId, discount]))
  }

  /** Of a sale from before that was kept: by its promotion as it is now. */
  private probablyTakenOff({ id, discountAmount }: Sale, items: SaleItem[]): Map<number, number> {
    const { promotionId, saleId } = SalePromotionsTable
    const used = this.db
      .select({ promotion: PromotionsTable })
      .from(SalePromotionsTable)
      .innerJoin(PromotionsTable, eq(PromotionsTable.id, promotionId))
      .where(eq(saleId, id))
      .get()
    if (!used) return new Map()
    const rule = promotionRule(used.promotion)
    const isSold = sql`${ProductsTable.id} ${amongIds(items.map(({ productId }) => productId))}`
    const products = this.db.select().from(ProductsTable).where(isSold).all()
    // A product that has gone since the sale is missing here, and its line counts as having no
    // category.
    const categories = new Map(products.map(({ id, categoryId }) => [id, categoryId]))
    const lines = items.map(({ productId, subtotal }) => {
      return { productId, subtotal, categoryId: categories.get(productId) ?? null }
    })
    // The promotion may have become more generous since: if it would now give 800 on a sale that
    // had 500 off, only 500 is shared out.
    const shares = promotionShares(rule, lines, Math.min(discountFor(rule, lines), discountAmount))
    // The shares are in the order of `lines`, which is that of `items`, so the index leads back to
    // the sale's line.
    return new Map(items.map(({ id }, index) => [id, shares[index]!]))
  }

  /** The sale was cancelled: whoever had the promotion may have it again. */
  takeBackUse(saleId: number): void {
    const isOfSale = eq(SalePromotionsTable.saleId, saleId)
    const used = this.db.select().from(SalePromotionsTable).where(isOfSale).get()
    // Once the row is deleted, a second call ends here, so the count isn't lowered twice for one
    // sale.
    if (!used) return
    this.db.delete(SalePromotionsTable, isOfSale)
    this.changeUsage(used.promotionId, -1)
  }

  private changeUsage(id: number, uses: number): void {
    // Added to the count in the database itself, so that no count read earlier can overwrite a
    // newer one.
    const usageCount = sql`${PromotionsTable.usageCount} + ${uses}`
    this.db.update(PromotionsTable, { usageCount }, eq(PromotionsTable.id, id))
  }
}
