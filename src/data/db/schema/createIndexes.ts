/*
 * Adds the indexes that keep reads of a large shop's tables quick. They come from fixed lists
 * below, and the file's old version decides whether a further list is added. Since an index is
 * skipped when its name exists, the call can be repeated; but an index whose columns change needs
 * a new name, or existing files keep the former one.
 */
import { sql } from 'drizzle-orm'
import type { AppDatabaseBase } from '../AppDatabaseBase'

export function createIndexes(db: AppDatabaseBase, oldVersion: number): void {
  // This one is also a rule: no two products may share a remote_id, and creating it fails on a
  // file where two do. Products without one don't clash, as SQLite counts nulls as distinct.
  db.run(sql`CREATE UNIQUE INDEX IF NOT EXISTS idx_products_remote_id ON products (remote_id)`)
  for (const index of indexes) create(db, index)
  if (oldVersion === 1) for (const index of indexesOfFirstFiles) create(db, index)
  for (const [table, columns] of Object.entries(searchedColumns)) {
    // For sales and created_at this gives fast_sales_created_at ON sales (created_at).
    for (const column of columns) create(db, `fast_${table}_${column} ON ${table} (${column})`)
  }
}

function create(db: AppDatabaseBase, index: string): void {
  // Names can't be bound as parameters, hence the raw text: pass nothing here but the constants of
  // these lists.
  db.run(sql.raw(`CREATE INDEX IF NOT EXISTS ${index}`))
}

/**
 * Each entry is the rest of a CREATE INDEX statement, from the name on. SQLite uses an index on an
 * expression only for queries that write the same expression, and one with a WHERE only where the
 * query's own condition implies it. So lower(sku), or the due date with its 2592000 seconds, has
 * to be changed here and in the queries together.
 */
const indexes = [
  'idx_sale_item_batches_item ON sale_item_batches (sale_item_id)',
  'idx_sale_item_batches_batch ON sale_item_batches (batch_id)',
  'idx_prescriptions_sale ON prescriptions (sale_id)',
  'idx_product_batches_product ON product_batches (product_id)',
  'idx_patient_insurances_customer ON patient_insurances (customer_id)',
  'idx_sale_coverages_sale ON sale_coverages (sale_id)',
  'idx_sale_coverages_status ON sale_coverages (status, insurer_id)',
  'idx_sale_coverages_bill ON sale_coverages (bill_id)',
  'idx_sale_coverage_items ON sale_coverage_items (coverage_id)',
  'idx_insurer_payments_bill ON insurer_payments (bill_id)',
  'idx_prescription_items ON prescription_items (prescription_id)',
  'idx_stock_movements_product ON stock_movements (product_id)',
  'idx_product_packs_parent ON product_packs (parent_id)',
  'idx_supplier_order_items_order ON supplier_order_items (order_id)',
  'idx_missing_requests_status ON missing_requests (status)',
  // Codes are typed in any case.
  'fast_products_sku ON products (lower(sku))',
  "fast_sales_cancelled ON sales (updated_at) WHERE status = 'cancelled'",
  // These two hold all that is summed of them.
  'fast_sales_owed ON sales (ifnull(due_date, created_at + 2592000), id, due_amount, status, payment_status, customer_id) WHERE due_amount > 0',
  'fast_stock_movements_balance ON stock_movements (product_id, id, quantity_before, quantity_after)',
]

/** Only files that began at version 1 have these. */
const indexesOfFirstFiles = [
  'idx_returns_sale ON returns (sale_id)',
  'idx_returns_customer ON returns (customer_id)',
  'idx_return_items_return ON return_items (return_id)',
  'idx_inventory_items_inventory ON inventory_items (inventory_id)',
]

/** Without these, reading one sale of a large shop means reading all of them. */
const searchedColumns = {
  sales: ['created_at', 'cash_register_id', 'customer_id', 'invoice_number'],
  sale_items: ['sale_id', 'product_id'],
  payments: ['sale_id', 'created_at'],
  returns: ['sale_id'],
  return_items: ['return_id', 'sale_item_id'],
  sale_item_batches: ['sale_id'],
  stock_movements: ['created_at'],
  product_prices: ['product_id'],
  products: ['barcode'],
  inventory_items: ['inventory_id', 'product_id'],
  quote_items: ['quote_id'],
  cash_movements: ['cash_register_id'],
  purchases: ['supplier_id'],
  supplier_payments: ['supplier_id', 'purchase_id'],
  purchase_items: ['purchase_id', 'product_id'],
  repair_items: ['repair_id'],
  repair_events: ['repair_id'],
  dining_order_items: ['order_id'],
  prescriptions: ['parent_id', 'created_at'],
  sale_coverages: ['patient_insurance_id'],
}
