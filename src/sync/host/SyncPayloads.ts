/*
 * Reads the shop's records from SQLite and shapes them as the server expects them. The queries in
 * `live` choose the rows, rename the columns and turn ids of other tables into text; `payloads`
 * runs one of them and has `asServerWrites` convert the values that SQLite can't express.
 * `changedRecords` and `recordsBefore` then add their own condition and last touches, for noted
 * changes and for the full re-send. `localCounts` counts over the same queries, so what is counted
 * and what is sent follow one filter.
 */
import { type SQL, sql } from 'drizzle-orm'
import { isHttpUrl } from '../../catalog/isHttpUrl'
import { roundTo3Decimals } from '../../common/quantities'
import type { AppDatabaseBase } from '../../data/db/AppDatabaseBase'
import { amongIds } from '../../data/db/amongIds'
import { type SyncedTable, syncedTables } from '../../data/db/ownTables'
import {
  CashRegistersTable,
  CategoriesTable,
  PaymentMethodsTable,
  PaymentsTable,
  ProductPricesTable,
  ProductsTable,
  SaleItemsTable,
  SalesTable,
  StockMovementsTable,
  StockTable,
  UsersTable,
} from '../../data/db/tables'
import { localIsoTime } from '../localIsoTime'

/**
 * The keys are the aliases given in `live`, not the shop's column names. `SyncQueue` picks the
 * changed fields of an entry by these keys, so renaming an alias also affects entries that are
 * already waiting.
 */
export type Payload = Record<string, string | number | boolean | null>

/** Records of one table by their ids, in the order in which they were read. */
export type Payloads = Map<number, Payload>

/**
 * What the server gets of these records, as they stand now. One that has been deleted isn't among them.
 * The older program's change of a product differs from its full re-send, and the server knows both.
 */
export function changedRecords(db: AppDatabaseBase, table: SyncedTable, ids: number[]): Payloads {
  // The condition is appended as plain text, which works because each query in `live` ends in an
  // open `where`, if need be `where true`. An id without a live row simply has no key in the map.
  // `completed_at` is dropped whatever the table, though `sales` is the one that selects it.
  return payloads(db, sql`${live[table]} and id ${amongIds(ids)}`, ({ completed_at, ...record }) =>
    table === 'products' ? { ...record, stock_quantity: roundTo3Decimals(record.stock_quantity as number) } : record,
  )
}

/** For the full re-send: the newest `count` records before this id. */
export function recordsBefore(db: AppDatabaseBase, table: SyncedTable, before: number, count: number): Payloads {
  // The order is newest first: with ids 1 to 120, `before` 100 and `count` 10 give 99 down to 90,
  // and passing 90 next goes on without gap or overlap. The empty strings are put in after
  // `asServerWrites`, so a local photo path, already turned into null there, ends up as '' as
  // well.
  return payloads(db, sql`${live[table]} and id < ${before} order by id desc limit ${count}`, record =>
    table === 'products'
      ? {
          ...record,
          barcode: record.barcode ?? '',
          description: record.description ?? '',
          image_url: record.image_url ?? '',
        }
      : record,
  )
}

/**
 * Keyed by the same table names as the queue, so that `SyncController` can set these numbers
 * against the server's totals.
 */
export type RecordCounts = Record<SyncedTable, number>

/** How many records the server should have. */
export function localCounts(db: AppDatabaseBase): RecordCounts {
  // An aggregate without grouping yields one row even for an empty table, with 0 in it, hence the
  // `!`.
  const countOf = (table: SyncedTable) =>
    db.get<{ count: number }>(sql`select count(*) as count from (${live[table]})`)!
  // `Object.fromEntries` forgets which keys it was given; the cast holds as long as `syncedTables`
  // names every synced table.
  return Object.fromEntries(syncedTables.map(table => [table, countOf(table).count])) as RecordCounts
}

/** What tells who the customer is, and what was noted by hand, stays in the shop: it isn't even read. */
const live: Record<SyncedTable, SQL> = {
  categories: sql`
    select id, name, slug, description, color, image as icon, cast(parent_id as text) as parent_local_id, sort_order,
      is_active
    from ${CategoriesTable} where deleted_at is null`,
  products: sql`
    select id, name, sku, barcode, description, cast(category_id as text) as category_local_id,
      cast(unit_id as text) as unit_local_id, cost_price,
      coalesce((
        select price from ${ProductPricesTable} where product_id = ${ProductsTable.id} and price_type_id = 1
        order by id limit 1
      ), 0) as selling_price,
      coalesce((select sum(quantity) from ${StockTable} where product_id = ${ProductsTable.id}), 0) as stock_quantity,
      track_stock, low_stock_threshold as stock_alert_threshold, is_active, image as image_url
    from ${ProductsTable} where deleted_at is null`,
  users: sql`
    select id, name, email, phone, cast(role_id as text) as role, is_active from ${UsersTable} where deleted_at is null`,
  cash_registers: sql`
    select id, cast(user_id as text) as user_local_id, opened_at, closed_at, opening_amount, closing_amount,
      expected_amount, difference, total_sales, total_cash, total_card, total_mobile_money, total_credit,
      transactions_count, status, null as notes
    from ${CashRegistersTable} where true`,
  sales: sql`
    select id, reference as sale_number, reference, cast(user_id as text) as user_local_id, null as customer_local_id,
      cast(cash_register_id as text) as cash_register_local_id, subtotal, tax_amount, discount_amount, discount_percent,
      total, paid_amount as amount_paid, due_amount as amount_due, change_amount as change_given, payment_status, status,
      null as notes, completed_at, created_at as local_created_at
    from ${SalesTable} where true`,
  sale_items: sql`
    select id, cast(sale_id as text) as sale_local_id, cast(product_id as text) as product_local_id,
      cast(variant_id as text) as variant_local_id, product_name, coalesce(variant_name, '') as variant_name,
      coalesce(sku, '') as sku, quantity, unit_price, cost_price, discount_amount, discount_percent, tax_rate,
      tax_amount, subtotal, total
    from ${SaleItemsTable} where true`,
  payments: sql`
    select id, cast(sale_id as text) as sale_local_id,
      coalesce((
        select slug from ${PaymentMethodsTable} where ${PaymentMethodsTable.id} = payment_method_id
      ), 'cash') as payment_method,
      payment_method_id, amount, null as reference
    from ${PaymentsTable} where true`,
  inventory_movements: sql`
    select id, cast(product_id as text) as product_local_id, cast(variant_id as text) as variant_local_id, type,
      quantity, quantity_before, quantity_after, reference, null as notes, cast(user_id as text) as user_local_id
    from ${StockMovementsTable} where true`,
}

/**
 * `finished` gets the record after the conversion, so it sees booleans and time texts rather than
 * SQLite's numbers.
 */
function payloads(db: AppDatabaseBase, query: SQL, finished: (record: Payload) => Payload): Payloads {
  const rows = db.all<{ id: number; [column: string]: string | number | null }>(query)
  // The id becomes the key and leaves the record; `SyncQueue` writes it back as `local_id` when it
  // builds a change. The map keeps the order of the rows.
  return new Map(rows.map(({ id, ...row }) => [id, finished(asServerWrites(row))]))
}

/** SQLite keeps yes and no as numbers, and moments as seconds. */
function asServerWrites(row: Record<string, string | number | null>): Payload {
  // The same object under a wider type: it is changed in place, which is harmless because the
  // caller's destructuring has just made it.
  const record: Payload = row
  for (const [name, value] of Object.entries(row)) {
    // These go by name: a new yes/no column has to be added here or it goes out as 0 or 1, while a
    // name ending in `_at` is taken for seconds, aliases such as `local_created_at` included.
    // 1741356309 is handed on as 1741356309000 milliseconds; a null, like the closing time of an
    // open register, stays null.
    if (name === 'is_active' || name === 'track_stock') record[name] = value === 1
    else if (name.endsWith('_at') && value !== null) record[name] = localIsoTime((value as number) * 1000)
  }
  // A photo of this till is no use elsewhere.
  if (record.image_url && !isHttpUrl(record.image_url as string)) record.image_url = null
  return record
}
