/*
 * Defines the lookup tables around products: categories, units, tax rates and price types.
 * Products point to the first three by id, and product prices to a price type, through plain
 * number columns in their own tables.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * The slug is unique over all rows, those with deletedAt set included, so a category marked as
 * deleted still holds its slug and a new one with the same slug is refused.
 */
export const CategoriesTable = table('categories', {
  id: id(),
  name: text(100).notNull(),
  slug: text(100).notNull().unique(),
  description: text(),
  image: text(),
  color: text().notNull().default('#6366f1'),
  parentId: wholeNumber(),
  sortOrder: wholeNumber().notNull().default(0),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
  deletedAt: dateTime(),
})
export type Category = typeof CategoriesTable.$inferSelect
export type CategoriesCompanion = UpdateRecord<typeof CategoriesTable>

export const UnitsTable = table('units', {
  id: id(),
  name: text(50).notNull(),
  symbol: text(10).notNull(),
  allowDecimals: boolean().notNull().default(true),
  createdAt: insertedAt(),
})
export type Unit = typeof UnitsTable.$inferSelect
export type UnitsCompanion = UpdateRecord<typeof UnitsTable>

/**
 * isDefault is a plain flag with no uniqueness behind it, so making one rate the default means
 * clearing the flag on the previous one.
 */
export const TaxRatesTable = table('tax_rates', {
  id: id(),
  name: text(50).notNull(),
  rate: real().notNull().default(0),
  isDefault: boolean().notNull().default(false),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
})
export type TaxRate = typeof TaxRatesTable.$inferSelect
export type TaxRatesCompanion = UpdateRecord<typeof TaxRatesTable>

/**
 * minQuantity is a whole number here, while product_prices has a minQuantity of its own that may
 * be fractional. Order lines in dining default to the price type with id 1.
 */
export const PriceTypesTable = table('price_types', {
  id: id(),
  name: text(50).notNull(),
  slug: text(50).notNull().unique(),
  description: text(),
  minQuantity: wholeNumber().notNull().default(1),
  isDefault: boolean().notNull().default(false),
  isActive: boolean().notNull().default(true),
  sortOrder: wholeNumber().notNull().default(0),
  createdAt: insertedAt(),
})
export type PriceType = typeof PriceTypesTable.$inferSelect
