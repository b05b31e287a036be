/*
 * Makes SQLite itself write down which records have changed. A map gives each table a topic and
 * the columns whose ids are reported, and from it three temporary triggers per table are made,
 * which add rows to a temporary table. Since triggers do the noting, a change is caught whichever
 * statement on this connection made it.
 */
import type { Database } from 'better-sqlite3'
import { getTableName } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { fieldsOf } from './columns'
import { allSchemaEntities } from './tables/allSchemaEntities'

/**
 * Leads from a table's SQL name to its type, so that the map below can be checked against the
 * columns of each table.
 */
type TableNamed = { [Table in (typeof allSchemaEntities)[number] as Table['_']['name']]: Table }

/** What the pages hear of when a row changes, and the columns that hold the ids they are told. */
const changesOf = {
  roles: ['rights', 'id'],
  users: ['users', 'id'],
  permissions: ['rights', 'id'],
  role_permissions: ['rights', 'roleId'],
  products: ['catalogue', 'id'],
  product_variants: ['catalogue', 'productId'],
  product_prices: ['catalogue', 'productId'],
  product_images: ['catalogue', 'productId'],
  stock: ['catalogue', 'productId'],
  medicines: ['catalogue', 'productId'],
  product_packs: ['catalogue', 'productId', 'parentId'],
  categories: ['categories', 'id'],
  units: ['categories', 'id'],
  tax_rates: ['categories', 'id'],
  price_types: ['categories', 'id'],
  stock_movements: ['movements', 'productId'],
  product_batches: ['lots', 'productId'],
  product_reviews: ['reviews', 'productId'],
  sales: ['sales', 'id'],
  sale_items: ['sales', 'saleId'],
  sale_item_batches: ['sales', 'saleId'],
  payments: ['sales', 'saleId'],
  payment_methods: ['paymentMethods', 'id'],
  customers: ['customers', 'id'],
  credit_payments: ['customers', 'customerId'],
  cash_registers: ['session', 'id'],
  cash_movements: ['session', 'cashRegisterId'],
  held_sales: ['heldSales', 'id'],
  promotions: ['promotions', 'id'],
  returns: ['returns', 'id'],
  return_items: ['returns', 'returnId'],
  settings: ['settings', 'id'],
  inventories: ['inventories', 'id'],
  inventory_items: ['inventoryLines', 'id'],
  activity_logs: ['activity', 'id'],
  suppliers: ['suppliers', 'id'],
  purchases: ['purchases', 'id'],
  purchase_items: ['purchases', 'purchaseId'],
  supplier_payments: ['purchases', 'purchaseId'],
  supplier_orders: ['supplierOrders', 'id'],
  supplier_order_items: ['supplierOrders', 'orderId'],
  supplier_order_receipts: ['supplierOrders', 'orderId'],
  quotes: ['quotes', 'id'],
  quote_items: ['quotes', 'quoteId'],
  repairs: ['repairs', 'id'],
  repair_items: ['repairs', 'repairId'],
  repair_events: ['repairs', 'repairId'],
  dining_areas: ['diningRoom', 'id'],
  dining_tables: ['diningRoom', 'id'],
  dining_orders: ['diningOrders', 'id'],
  dining_order_items: ['diningOrders', 'orderId'],
  prescriptions: ['prescriptions', 'id'],
  prescription_items: ['prescriptions', 'prescriptionId'],
  patient_profiles: ['patients', 'customerId'],
  missing_requests: ['missing', 'id'],
  duty_periods: ['duty', 'id'],
  insurers: ['insurers', 'id'],
  patient_insurances: ['contracts', 'customerId'],
  sale_coverages: ['coverages', 'saleId'],
  sale_coverage_items: ['coverages', 'coverageId'],
  insurer_bills: ['insurerBills', 'id'],
  insurer_payments: ['insurerBills', 'billId'],
} as const satisfies {
  /**
   * A table without an entry, or an entry with a field its table lacks, does not compile. "as
   * const" keeps the topics as literal words, from which TableTopic is made.
   */
  [Name in keyof TableNamed]: readonly [topic: string, ...(keyof TableNamed[Name]['_']['columns'])[]]
}

export type TableTopic = (typeof changesOf)[keyof typeof changesOf][0]

/** By topic, the ids of what has changed. */
export type Changes = Map<TableTopic, number[]>

/**
 * Lets the database itself note each changed row, for as long as this connection is open.
 * No unique key keeps the notes apart: it would make the upsert that sets them off fail.
 */
export function noteChanges(connection: Database): void {
  // Keeps the notes in memory rather than in a temporary file on disk.
  connection.pragma('temp_store = MEMORY')
  connection.exec('CREATE TEMP TABLE changes (topic TEXT NOT NULL, id INTEGER)')
  for (const table of allSchemaEntities) connection.exec(triggers(table))
}

/**
 * For stock, the insert trigger is "stock_insert" and adds ('catalogue', new."product_id"). The
 * table is named with main because the trigger itself lives in the temp schema.
 */
function triggers(table: SQLiteTable): string {
  const name = getTableName(table) as keyof TableNamed
  const [topic, ...owners] = changesOf[name]
  // The map holds field names such as productId, while SQL needs the column's name, product_id.
  const columns = fieldsOf(table).filter(({ field }) => (owners as string[]).includes(field))
  // One note for each owner column: a row of product_packs reports both its productId and its
  // parentId.
  const notes = (row: 'new' | 'old') => columns.map(({ column }) => `('${topic}', ${row}."${column.name}")`)
  // An insert has only a new row and a delete only an old one. An update notes both when the id is
  // that of an owner: a line moved from sale 3 to sale 4 changes both sales. If the owner stays
  // the same, its id is noted twice, so readers must expect repeats.
  return [
    ['insert', notes('new')] as const,
    ['update', [...new Set([...notes('new'), ...(owners[0] === 'id' ? [] : notes('old'))])]] as const,
    ['delete', notes('old')] as const,
  ]
    .map(
      ([event, rows]) => `CREATE TEMP TRIGGER "${name}_${event}" AFTER ${event} ON main."${name}"
        BEGIN INSERT INTO changes VALUES ${rows.join(', ')}; END;`,
    )
    .join('')
}
