import { and, eq, sql } from 'drizzle-orm'
import { AppPermission, appPermissions } from '../../../auth/AppPermission'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import { RolesTable } from '../tables'
import { addIfMissing, roles, seedInsuranceDefaults, seedPharmacyUnits } from './seedDefaults'

/** What later versions changed in the rows of older files. Each step may meet a file that an interrupted upgrade left half-done. */
export function carryDataForward(db: AppDatabaseBase, oldVersion: number): void {
  if (oldVersion < 3) db.run(sql`UPDATE units SET allow_decimals = 0 WHERE symbol = 'Pcs'`)
  if (oldVersion < 6) setDueDatesOfCreditSales(db)
  if (oldVersion < 13) seedPharmacyUnits(db)
  if (oldVersion < 14) seedInsuranceDefaults(db)
  if (oldVersion < 15) listPrescribedMedicines(db)
  if (oldVersion < 16) renewRoles(db)
  if (oldVersion < 18) queueReviewOfImportedProducts(db)
}

function setDueDatesOfCreditSales(db: AppDatabaseBase): void {
  const thirtyDays = 30 * 24 * 3600
  db.run(sql`UPDATE sales SET due_date = created_at + ${thirtyDays}
    WHERE due_amount > 0 AND status = 'completed' AND due_date IS NULL`)
}

function listPrescribedMedicines(db: AppDatabaseBase): void {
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
  for (const role of roles) {
    const { name, slug, description } = role
    const formerName = formerRoleNames[slug]
    if (formerName) {
      db.update(RolesTable, { name, description }, and(eq(RolesTable.slug, slug), eq(RolesTable.name, formerName)))
    }
    addIfMissing(db, RolesTable, role, eq(RolesTable.slug, slug))
  }
  const preparersRights = appPermissions.filter(key => AppPermission[key].defaultRoles.includes('preparateur'))
  db.run(sql`INSERT OR IGNORE INTO role_permissions (role_id, permission_id)
    SELECT r.id, p.id FROM roles r, permissions p WHERE r.slug = 'preparateur' AND p.slug IN ${preparersRights}
    ORDER BY p.id`)
  db.run(sql`DELETE FROM role_permissions
    WHERE role_id = (SELECT id FROM roles WHERE slug = 'admin')
      AND permission_id = (SELECT id FROM permissions WHERE slug = 'users.manage')`)
}

const formerRoleNames: Record<string, string> = {
  'super-admin': 'Super Admin',
  admin: 'Admin',
  comptable: 'Comptable',
  vendeur: 'Vendeur',
}

function queueReviewOfImportedProducts(db: AppDatabaseBase): void {
  db.run(sql`INSERT INTO product_reviews (product_id)
    SELECT id FROM products
    WHERE remote_id IS NOT NULL AND deleted_at IS NULL
      AND id NOT IN (SELECT product_id FROM medicines)
      AND id NOT IN (SELECT product_id FROM product_reviews)`)
}
