/*
 * Builds an in-memory SQLite file in the state an earlier schema version left it, for the upgrade
 * tests. It works backwards: the version 18 tables are opened as the program opens a file, filled
 * with a few shop rows, then stripped of one version's changes after another until the wanted
 * version is reached. The rows go in while the tables are still complete, so whatever an undo step
 * drops is gone, and an upgrade has to derive it again or do without.
 */
import { readFileSync } from 'node:fs'
import Database from 'better-sqlite3'
import { AppDatabaseBase } from '../AppDatabaseBase'
import { prepareConnection } from '../openDatabaseFile'
import {
  MedicinesTable,
  PrescriptionItemsTable,
  PrescriptionsTable,
  ProductReviewsTable,
  ProductsTable,
  SaleItemsTable,
  SalesTable,
} from '../tables'
import { testOwner } from '../testDatabase'
import { schemaVersion } from './prepareSchema'

/** The tables as version 18 really made them in the shops, whatever the definitions say today. Never to be changed. */
const version18 = readFileSync(new URL('version18.sql', import.meta.url), 'utf8')

/** For tests: the content of a small shop's file as that version left it. */
export function olderFile(version: number): Buffer {
  const connection = new Database(':memory:')
  // While `schemaVersion` is 18 as well, opening this file adds no tables or columns, just
  // indexes, own tables and the seed. The shop rows need that seed: they name user 1 and price
  // type 1.
  connection.exec(`${version18}; PRAGMA user_version = 18`)
  prepareConnection(connection, testOwner)
  addShopRows(new AppDatabaseBase(() => connection))
  // With foreign keys on, SQLite deletes a table's rows before dropping it, which can fail on rows
  // that refer to them or cascade to those.
  connection.pragma('foreign_keys = OFF')
  // The indexes go before the undo steps, since SQLite refuses to drop a column that an index
  // uses.
  connection.exec(indexesAndOwnTables(connection))
  // Newest first, because later versions extend earlier tables: step 11 takes `cart_extras` off
  // `dining_orders` before step 10 drops that table. `olderFile(16)` runs steps 18 and 17,
  // `olderFile(18)` none. A version without an entry is passed over silently, so raising
  // `schemaVersion` calls for a new entry in `changesUndone`.
  for (let later = schemaVersion; later > version; later--) connection.exec(changesUndone[later] ?? '')
  connection.pragma(`user_version = ${version}`)
  return connection.serialize()
}

function addShopRows(db: AppDatabaseBase): void {
  const createdAt = new Date('2024-03-05T10:20:30Z')
  // Exactly 30 days after the sale. Files below version 6 lose `due_date`, and the upgrade test
  // still expects this moment for the completed sale and none for the draft.
  const dueDate = new Date('2024-04-04T10:20:30Z')
  const seller = { userId: 1, priceTypeId: 1, createdAt }
  db.insert(SalesTable, { ...seller, reference: 'TKT1', status: 'completed', dueAmount: 1500, dueDate })
  db.insert(SalesTable, { ...seller, reference: 'TKT2', status: 'draft', dueAmount: 900 })
  db.insert(PrescriptionsTable, { number: 'ORD1', saleId: 1, patientName: 'Awa Koné' })
  // Ids follow the insert order, so these get 1 to 4, and the medicine and review rows name them
  // by number. Products 3 and 4 both have a `remoteId`, but 4 is deleted: the upgrade test expects
  // a review of 3 alone, also where `product_reviews` was dropped.
  const products = [
    { name: 'Tramadol', sku: 'A1' },
    { name: 'Savon', sku: 'A2' },
    { name: 'Importé', sku: 'A3', remoteId: 'r3' },
    { name: 'Importé puis supprimé', sku: 'A4', remoteId: 'r4', deletedAt: createdAt },
  ]
  for (const product of products) {
    const productId = db.insert(ProductsTable, product)
    const line = { saleId: 1, productId, productName: product.name, quantity: 2 }
    db.insert(SaleItemsTable, { ...line, unitPrice: 500, subtotal: 1000, total: 1000 })
  }
  // Product 1 is on a list and product 2 isn't, so one prescription item is right. Versions 13 and
  // 14 lack `prescription_items`, and the upgrade must find this line again from the rows that are
  // left.
  const listed = { productId: 1, prescriptionList: 'list1' } as const
  db.insert(MedicinesTable, listed)
  db.insert(MedicinesTable, { productId: 2 })
  db.insert(ProductReviewsTable, { productId: 3 })
  db.insert(PrescriptionItemsTable, {
    ...listed,
    prescriptionId: 1,
    saleItemId: 1,
    productName: 'Tramadol',
    quantity: 2,
  })
}

/** An upgrade has to make them, whatever the version. */
function indexesAndOwnTables(connection: Database.Database): string {
  // Indexes that SQLite makes itself for UNIQUE or PRIMARY KEY have no SQL text and can't be
  // dropped.
  const indexes = connection.prepare("SELECT name FROM sqlite_master WHERE type = 'index' AND sql IS NOT NULL").pluck()
  return [
    'DROP TABLE seeded_owner; DROP TABLE counts_carried',
    ...indexes.all().map(name => `DROP INDEX ${name}`),
  ].join(';')
}

/** By version: the way back to the version before. */
const changesUndone: Record<number, string> = {
  2: dropped('returns', 'return_items', 'inventories', 'inventory_items'),
  3: "UPDATE units SET allow_decimals = 1 WHERE symbol = 'Pcs'",
  4: dropped('suppliers', 'purchases', 'purchase_items', 'supplier_payments'),
  5: dropped('cash_movements'),
  6: dropped('customers.credit_limit', 'customers.payment_term_days', 'sales.due_date'),
  7: dropped('customers.tax_id', 'sales.invoice_number', 'quotes', 'quote_items'),
  8: dropped('products.tracks_batches', 'product_batches'),
  9: dropped('repairs', 'repair_items', 'repair_events'),
  10: dropped('dining_areas', 'dining_tables', 'dining_orders', 'dining_order_items'),
  11: dropped('dining_orders.cart_extras'),
  12: dropped('products.remote_id'),
  13: `${dropped('medicines', 'prescriptions', 'sale_item_batches')};
    DELETE FROM units WHERE symbol IN ('Plq', 'Cp', 'Gél', 'Fl', 'Tb', 'Amp', 'Sup')`,
  14: `${dropped('returns.insurer_amount', 'medicines.reference_price')};
    ${dropped('insurers', 'patient_insurances', 'sale_coverages', 'sale_coverage_items')};
    ${dropped('insurer_bills', 'insurer_payments')};
    DELETE FROM payment_methods WHERE slug = 'tiers-payant'`,
  15: dropped('prescription_items', 'patient_profiles', 'prescriptions.renewals', 'prescriptions.parent_id'),
  16: `${dropped('prescriptions.validated_by')};
    DELETE FROM role_permissions WHERE role_id = (SELECT id FROM roles WHERE slug = 'preparateur');
    DELETE FROM roles WHERE slug = 'preparateur';
    UPDATE roles SET name = 'Super Admin', description = NULL WHERE slug = 'super-admin';
    UPDATE roles SET name = 'Admin', description = NULL WHERE slug = 'admin';
    UPDATE roles SET description = NULL WHERE slug = 'comptable';
    UPDATE roles SET name = 'Vendeur', description = NULL WHERE slug = 'vendeur';
    INSERT INTO role_permissions (role_id, permission_id)
      SELECT r.id, p.id FROM roles r, permissions p WHERE r.slug = 'admin' AND p.slug = 'users.manage'`,
  17: `${dropped('product_packs', 'missing_requests', 'duty_periods')};
    ${dropped('supplier_orders', 'supplier_order_items', 'supplier_order_receipts')}`,
  18: dropped('product_reviews'),
}

/**
 * 'sales.due_date' gives `ALTER TABLE sales DROP COLUMN due_date`, and 'returns' gives `DROP TABLE
 * returns`. No semicolon follows the last statement, so an entry that goes on after it adds its
 * own.
 */
function dropped(...names: string[]): string {
  const statements = names.map(name => {
    const [table, column] = name.split('.')
    return column ? `ALTER TABLE ${table} DROP COLUMN ${column}` : `DROP TABLE ${table}`
  })
  return statements.join(';')
}
