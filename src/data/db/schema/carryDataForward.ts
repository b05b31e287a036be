/*
 * Changes the rows of an older file to what the present program expects, in steps tied to the
 * schema version that brought the change. A file takes the steps above its own version, in rising
 * order, so the tables and columns they name must exist beforehand. Each statement picks out what
 * is still missing or still in its former state, which is why running a step again adds nothing
 * twice.
 */
import { sql } from 'drizzle-orm'
import type { AppDatabaseBase } from '../AppDatabaseBase'

/**
 * What later versions changed in the rows of older files, with the values of that day: what a new shop starts with may
 * have changed since. Each step may meet a file that an interrupted upgrade left half-done.
 */
export function carryDataForward(db: AppDatabaseBase, oldVersion: number): void {
  // A file of version 13 skips the first three steps and begins with the insurance; one of version
  // 18 takes none.
  if (oldVersion < 3) db.run(sql`UPDATE units SET allow_decimals = 0 WHERE symbol = 'Pcs'`)
  if (oldVersion < 6) setDueDatesOfCreditSales(db)
  if (oldVersion < 13) addPharmacyUnits(db)
  if (oldVersion < 14) addInsurance(db)
  if (oldVersion < 15) listPrescribedMedicines(db)
  if (oldVersion < 16) renewRoles(db)
  if (oldVersion < 18) queueReviewOfImportedProducts(db)
}

function setDueDatesOfCreditSales(db: AppDatabaseBase): void {
  // Times are stored in seconds, so this is 2,592,000, the same term that the index
  // fast_sales_owed assumes for a sale without a due date.
  const thirtyDays = 30 * 24 * 3600
  db.run(sql`UPDATE sales SET due_date = created_at + ${thirtyDays}
    WHERE due_amount > 0 AND status = 'completed' AND due_date IS NULL`)
}

function addPharmacyUnits(db: AppDatabaseBase): void {
  // SQLite names the columns of a bare VALUES list column1 and column2. A unit whose symbol the
  // shop already uses is left out, whatever its name.
  db.run(sql`INSERT INTO units (name, symbol, allow_decimals)
    SELECT column1, column2, 0 FROM (VALUES ('Plaquette', 'Plq'), ('Comprimé', 'Cp'), ('Gélule', 'Gél'),
      ('Flacon', 'Fl'), ('Tube', 'Tb'), ('Ampoule', 'Amp'), ('Suppositoire', 'Sup'))
    WHERE column2 NOT IN (SELECT symbol FROM units)`)
}

function addInsurance(db: AppDatabaseBase): void {
  // The method arrives switched off, with is_active at 0, so adding it doesn't by itself activate
  // it in a shop that has no use for it.
  db.run(sql`INSERT INTO payment_methods (name, slug, icon, color, is_active, sort_order)
    SELECT 'Tiers payant', 'tiers-payant', 'shield', '#00794c', 0, 90
    WHERE NOT EXISTS (SELECT 1 FROM payment_methods WHERE slug = 'tiers-payant')`)
  // Looked for by kind, not by name: a shop that has entered its own insurer of this kind doesn't
  // get a second one.
  db.run(sql`INSERT INTO insurers (name, short_name, kind, default_rate, scope, uses_reference_price, requires_voucher)
    SELECT 'Couverture Maladie Universelle', 'CMU', 'cmu', 70, 'reimbursable', 1, 1
    WHERE NOT EXISTS (SELECT 1 FROM insurers WHERE kind = 'cmu')`)
  db.run(sql`INSERT INTO insurers (name, short_name, kind, default_rate, scope)
    SELECT 'Mutuelle Générale des Fonctionnaires et Agents de l''État', 'MUGEF-CI', 'mutual', 70, 'reimbursable'
    WHERE NOT EXISTS (SELECT 1 FROM insurers WHERE short_name = 'MUGEF-CI')`)
}

function listPrescribedMedicines(db: AppDatabaseBase): void {
  // A prescription that has any item counts as done. One with none gets all the listed medicines
  // of its sale in a single statement, so an interruption can't leave it with half of them. The
  // list is the one the medicine is on at the upgrade, not at the sale.
  db.run(sql`INSERT INTO prescription_items
      (prescription_id, sale_item_id, product_id, product_name, prescription_list, quantity)
    SELECT p.id, si.id, si.product_id, si.product_name, m.prescription_list, si.quantity
    FROM prescriptions p
    JOIN sale_items si ON si.sale_id = p.sale_id
    JOIN medicines m ON m.product_id = si.product_id
    WHERE m.prescription_list <> 'none'
      AND NOT EXISTS (SELECT 1 FROM prescription_items WHERE prescription_id = p.id)
    ORDER BY p.id, si.id`)
}

function renewRoles(db: AppDatabaseBase): void {
  for (const [slug, formerName, name, description] of renewedRoles) {
    // The former name has to match exactly. Comptable keeps its name and gets just the new
    // description.
    db.run(sql`UPDATE roles SET name = ${name}, description = ${description}
      WHERE slug = ${slug} AND name = ${formerName}`)
  }
  db.run(sql`INSERT INTO roles (name, slug, description, is_system)
    SELECT 'Préparateur', 'preparateur', 'Délivre sur ordonnance, reçoit les commandes', 1
    WHERE NOT EXISTS (SELECT 1 FROM roles WHERE slug = 'preparateur')`)
  // Pairs that the role already has are ignored, and a slug that permissions doesn't hold adds no
  // row.
  db.run(sql`INSERT OR IGNORE INTO role_permissions (role_id, permission_id)
    SELECT r.id, p.id FROM roles r, permissions p WHERE r.slug = 'preparateur' AND p.slug IN (
      'purchases.manage', 'pharmacy.dispense_listed', 'pharmacy.records', 'sales.view_all', 'customers.manage',
      'credits.collect')
    ORDER BY p.id`)
  // If that permission doesn't exist, the subquery gives null, which equals nothing, and no row is
  // deleted.
  db.run(sql`DELETE FROM role_permissions
    WHERE role_id = (SELECT id FROM roles WHERE slug = 'admin')
      AND permission_id = (SELECT id FROM permissions WHERE slug = 'users.manage')`)
}

/** A role that the shop has renamed keeps its name. */
const renewedRoles = [
  ['super-admin', 'Super Admin', 'Pharmacien titulaire', 'Tous les droits, toujours'],
  ['admin', 'Admin', 'Pharmacien adjoint', 'Remplace le titulaire : délivrance, stock, caisse'],
  ['comptable', 'Comptable', 'Comptable', 'Rapports, assurances, ventes'],
  ['vendeur', 'Vendeur', 'Caissier', 'Encaisse ; un pharmacien valide les médicaments sur liste'],
]

function queueReviewOfImportedProducts(db: AppDatabaseBase): void {
  // Takes products with a remote_id that are neither deleted, nor recorded as medicines, nor
  // waiting for review already.
  db.run(sql`INSERT INTO product_reviews (product_id)
    SELECT id FROM products
    WHERE remote_id IS NOT NULL AND deleted_at IS NULL
      AND id NOT IN (SELECT product_id FROM medicines)
      AND id NOT IN (SELECT product_id FROM product_reviews)`)
}
