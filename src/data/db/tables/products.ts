/*
 * Defines products with their variants, prices and images. The product row has a cost but no
 * selling price: prices are rows of their own, by price type and, where wanted, by variant,
 * quantity and dates. Variants, prices and images point back through productId, and a null
 * variantId leaves a price or image with the product as a whole.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * The sku stays taken when deletedAt is set. The barcode has no unique rule, so a lookup by it
 * must allow for several rows.
 */
export const ProductsTable = table('products', {
  id: id(),
  name: text(200).notNull(),
  sku: text(50).notNull().unique(),
  barcode: text(),
  description: text(),
  categoryId: wholeNumber(),
  unitId: wholeNumber(),
  taxRateId: wholeNumber(),
  costPrice: real().notNull().default(0),
  trackStock: boolean().notNull().default(true),
  tracksBatches: boolean().notNull().default(false),
  lowStockThreshold: wholeNumber().notNull().default(10),
  hasVariants: boolean().notNull().default(false),
  isActive: boolean().notNull().default(true),
  isFeatured: boolean().notNull().default(false),
  image: text(),
  sortOrder: wholeNumber().notNull().default(0),
  createdBy: wholeNumber(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
  deletedAt: dateTime(),
  remoteId: text(),
})
export type Product = typeof ProductsTable.$inferSelect
export type ProductsCompanion = UpdateRecord<typeof ProductsTable>

/**
 * The sku is unique among variants only: the database accepts one that a product already has.
 * additionalCost comes on top of the product's cost, so 50 here with a costPrice of 500 makes 550.
 */
export const ProductVariantsTable = table('product_variants', {
  id: id(),
  productId: wholeNumber().notNull(),
  name: text(100).notNull(),
  sku: text(50).notNull().unique(),
  barcode: text(),
  attributeValues: text(),
  additionalCost: real().notNull().default(0),
  isActive: boolean().notNull().default(true),
  sortOrder: wholeNumber().notNull().default(0),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type ProductVariant = typeof ProductVariantsTable.$inferSelect

/**
 * Several rows can fit one sale: with prices from quantity 1 and from quantity 10, a quantity of
 * 12 meets both, and the reader has to pick one.
 */
export const ProductPricesTable = table('product_prices', {
  id: id(),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  priceTypeId: wholeNumber().notNull(),
  price: real().notNull(),
  minQuantity: real().notNull().default(1),
  startDate: dateTime(),
  endDate: dateTime(),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type ProductPrice = typeof ProductPricesTable.$inferSelect
export type ProductPricesCompanion = UpdateRecord<typeof ProductPricesTable>

/**
 * isPrimary is not unique per product, so choosing another primary image means clearing the flag
 * on the first.
 */
export const ProductImagesTable = table('product_images', {
  id: id(),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  path: text().notNull(),
  url: text(),
  isPrimary: boolean().notNull().default(false),
  sortOrder: wholeNumber().notNull().default(0),
  createdAt: insertedAt(),
})
export type ProductImage = typeof ProductImagesTable.$inferSelect
