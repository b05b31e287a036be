/*
 * Defines the restaurant side: areas group tables, an order may sit at a table, and order items
 * are its lines. The links are plain ids that may be null in places, such as an order without a
 * table. An order stores its own total and itemCount beside the lines, so a change to the lines
 * has to refresh both. The sale that comes of an order is linked through saleId.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const DiningAreasTable = table('dining_areas', {
  id: id(),
  name: text().notNull(),
  sortOrder: wholeNumber().notNull().default(0),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
})
export type DiningArea = typeof DiningAreasTable.$inferSelect
export type DiningAreasCompanion = UpdateRecord<typeof DiningAreasTable>

/**
 * areaId may be null, so an inner join on areas would leave out the tables that have none.
 */
export const DiningTablesTable = table('dining_tables', {
  id: id(),
  areaId: wholeNumber(),
  name: text().notNull(),
  seats: wholeNumber().notNull().default(4),
  sortOrder: wholeNumber().notNull().default(0),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
})
export type DiningTable = typeof DiningTablesTable.$inferSelect
export type DiningTablesCompanion = UpdateRecord<typeof DiningTablesTable>

/**
 * tableId is nullable because takeaway and delivery orders have no table to name. The status has
 * no value for a billed order: billedAt tells that, so an order can be billed and still 'open'.
 * The number is separate from the id and has no unique rule here.
 */
export const DiningOrdersTable = table('dining_orders', {
  id: id(),
  number: wholeNumber().notNull(),
  orderType: text<'dine_in' | 'takeaway' | 'delivery'>().notNull().default('dine_in'),
  tableId: wholeNumber(),
  covers: wholeNumber().notNull().default(0),
  waiterId: wholeNumber(),
  customerName: text(),
  customerPhone: text(),
  address: text(),
  notes: text(),
  status: text<'open' | 'paid' | 'cancelled'>().notNull().default('open'),
  total: real().notNull().default(0),
  cartExtras: text(),
  itemCount: wholeNumber().notNull().default(0),
  billedAt: dateTime(),
  saleId: wholeNumber(),
  openedAt: insertedAt(),
  closedAt: dateTime(),
  updatedAt: dateTime(),
})
export type DiningOrder = typeof DiningOrdersTable.$inferSelect
export type DiningOrdersCompanion = UpdateRecord<typeof DiningOrdersTable>

/**
 * Name, price, cost and tax rate have columns on the line itself, so an order can keep its terms
 * when the product changes. sentQuantity is counted apart from quantity: with 3 ordered and 2
 * sent, 1 is left to send. The defaults for priceTypeId and priceTypeName describe the same price
 * type, so change them together.
 */
export const DiningOrderItemsTable = table('dining_order_items', {
  id: id(),
  orderId: wholeNumber().notNull(),
  position: wholeNumber().notNull().default(0),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  categoryId: wholeNumber(),
  productName: text().notNull(),
  variantName: text(),
  sku: text(),
  quantity: real().notNull(),
  unitPrice: real().notNull(),
  costPrice: real().notNull().default(0),
  taxRate: real().notNull().default(0),
  priceTypeId: wholeNumber().notNull().default(1),
  priceTypeName: text().notNull().default('Détail'),
  unitSymbol: text(),
  allowDecimals: boolean().notNull().default(false),
  notes: text(),
  sentQuantity: real().notNull().default(0),
  createdAt: insertedAt(),
})
export type DiningOrderItem = typeof DiningOrderItemsTable.$inferSelect
export type DiningOrderItemsCompanion = UpdateRecord<typeof DiningOrderItemsTable>
