/*
 * Fills a new file with the rows a shop needs on its first day: roles, prices, units, taxes,
 * payment methods, insurers, the built-in account, a counter customer and settings. A user in the
 * file means that this has been done, and then nothing is touched. Otherwise the steps pass over
 * what they find, so a creation that stopped halfway is completed without duplicates. The lists
 * below are data for two helpers: `fillIfEmpty` takes a table as a whole, `addIfMissing` looks for
 * one row.
 */
import { eq, type SQL } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import {
  CustomersTable,
  InsurersTable,
  PaymentMethodsTable,
  PriceTypesTable,
  RolesTable,
  SettingsTable,
  TaxRatesTable,
  UnitsTable,
  UsersTable,
} from '../tables'
import { seededOwner } from './seededOwner'

/** What a shop starts with. Tables may hold their rows already in a file whose creation was interrupted. */
export function seedDefaults(db: AppDatabaseBase): void {
  // `prepareSchema` calls this for files in use too. Without this check, a table that the shop has
  // emptied would be filled again at the next opening.
  if (db.select().from(UsersTable).limit(1).get()) return
  fillIfEmpty(db, RolesTable, roles)
  fillIfEmpty(db, PriceTypesTable, priceTypes)
  fillIfEmpty(db, UnitsTable, units)
  // Has to follow the general units: with a pharmacy unit already in the table, `fillIfEmpty`
  // would skip all ten of them. The payment methods come before `seedInsuranceDefaults` for the
  // same reason.
  seedPharmacyUnits(db)
  fillIfEmpty(db, TaxRatesTable, taxRates)
  fillIfEmpty(db, PaymentMethodsTable, paymentMethods)
  seedInsuranceDefaults(db)
  // `recordSeededOwner` must have run before, since the address and the digests come from its row.
  // The customer and the settings are written after the user that marks the work as done, so they
  // depend on the caller's transaction to be kept or lost together with it.
  db.insert(UsersTable, { name: 'Pharmacien titulaire', roleId: 1, ...seededOwner(db) })
  fillIfEmpty(db, CustomersTable, [{ code: 'CLI0000', name: 'Client Comptoir' }])
  fillIfEmpty(db, SettingsTable, settings)
}

/**
 * Looks for each symbol separately, so a file that already holds the general units still gets
 * these.
 */
function seedPharmacyUnits(db: AppDatabaseBase): void {
  for (const [name, symbol] of pharmacyUnits) {
    addIfMissing(db, UnitsTable, { name, symbol, allowDecimals: false }, eq(UnitsTable.symbol, symbol))
  }
}

/**
 * The universal cover is recognised by its kind, the civil servants' insurer by its short name, so
 * another insurer of kind 'mutual' doesn't keep it out.
 */
function seedInsuranceDefaults(db: AppDatabaseBase): void {
  addIfMissing(db, PaymentMethodsTable, insurersShare, eq(PaymentMethodsTable.slug, insurersShare.slug))
  addIfMissing(db, InsurersTable, universalCover, eq(InsurersTable.kind, universalCover.kind))
  addIfMissing(db, InsurersTable, civilServantsMutual, eq(InsurersTable.shortName, civilServantsMutual.shortName))
}

/**
 * A single row is enough to leave the table alone; a partly filled one isn't completed. The rows
 * go in one by one in list order, so in a new table the first gets id 1.
 */
function fillIfEmpty<T extends SQLiteTable>(db: AppDatabaseBase, table: T, rows: T['$inferInsert'][]): void {
  if (db.select().from(table).limit(1).get()) return
  for (const row of rows) db.insert(table, row)
}

/**
 * A row that matches `where` stays as it is, even if its other columns differ from `row`.
 */
function addIfMissing<T extends SQLiteTable>(db: AppDatabaseBase, table: T, row: T['$inferInsert'], where: SQL): void {
  if (!db.select().from(table).where(where).get()) db.insert(table, row)
}

/**
 * The shape of a row to insert, in which columns that have a default or may be null can be left
 * out.
 */
type NewRow<T extends SQLiteTable> = T['$inferInsert']

/** The built-in account has the first role: the order counts. */
const roles: NewRow<typeof RolesTable>[] = [
  { name: 'Pharmacien titulaire', slug: 'super-admin', description: 'Tous les droits, toujours' },
  { name: 'Pharmacien adjoint', slug: 'admin', description: 'Remplace le titulaire : délivrance, stock, caisse' },
  { name: 'Comptable', slug: 'comptable', description: 'Rapports, assurances, ventes' },
  { name: 'Caissier', slug: 'vendeur', description: 'Encaisse ; un pharmacien valide les médicaments sur liste' },
  { name: 'Préparateur', slug: 'preparateur', description: 'Délivre sur ordonnance, reçoit les commandes' },
].map(role => ({ ...role, isSystem: true }))

/**
 * Just one price type is the default. Where `minQuantity` is missing, the column's own default
 * applies.
 */
const priceTypes: NewRow<typeof PriceTypesTable>[] = [
  { name: 'Détail', slug: 'detail', description: 'Prix de vente au détail', isDefault: true, sortOrder: 0 },
  { name: 'Demi-gros', slug: 'demi-gros', description: 'Prix demi-gros', minQuantity: 10, sortOrder: 1 },
  { name: 'Gros', slug: 'gros', description: 'Prix de gros', minQuantity: 50, sortOrder: 2 },
  { name: 'Carton', slug: 'carton', description: 'Prix par carton', sortOrder: 3 },
]

/**
 * The upgrade test compares names, symbols and `allowDecimals` with an upgraded file in id order.
 * A unit changed, added or moved here therefore needs an upgrade that ends in the same rows.
 */
const units: NewRow<typeof UnitsTable>[] = [
  { name: 'Pièce', symbol: 'Pcs', allowDecimals: false },
  { name: 'Kilogramme', symbol: 'Kg', allowDecimals: true },
  { name: 'Gramme', symbol: 'g', allowDecimals: true },
  { name: 'Litre', symbol: 'L', allowDecimals: true },
  { name: 'Millilitre', symbol: 'ml', allowDecimals: true },
  { name: 'Mètre', symbol: 'm', allowDecimals: true },
  { name: 'Carton', symbol: 'Ctn', allowDecimals: false },
  { name: 'Boîte', symbol: 'Bte', allowDecimals: false },
  { name: 'Sachet', symbol: 'Sac', allowDecimals: false },
  { name: 'Bouteille', symbol: 'Btl', allowDecimals: false },
]

/**
 * The symbol identifies a unit, so changing one here makes `addIfMissing` treat it as a new unit.
 * `as const` keeps the entries as pairs, which the loop takes apart.
 */
const pharmacyUnits = [
  ['Plaquette', 'Plq'],
  ['Comprimé', 'Cp'],
  ['Gélule', 'Gél'],
  ['Flacon', 'Fl'],
  ['Tube', 'Tb'],
  ['Ampoule', 'Amp'],
  ['Suppositoire', 'Sup'],
] as const

/**
 * Rates are in percent: 18 stands for 18%. A shop starts with the exempt rate as its default.
 */
const taxRates: NewRow<typeof TaxRatesTable>[] = [
  { name: 'Exonéré', rate: 0, isDefault: true },
  { name: 'TVA 18%', rate: 18 },
]

/**
 * Positions come from the list order, 1 for cash up to 8 for cheques, which leaves the insurers'
 * share with its 90 at the end. Cash is the one method marked `isCash`, and the others ask for a
 * reference.
 */
const paymentMethods: NewRow<typeof PaymentMethodsTable>[] = [
  { name: 'Espèces', slug: 'especes', icon: 'banknote', color: '#10b981', isCash: true },
  { name: 'Orange Money', slug: 'orange-money', icon: 'smartphone', color: '#ff6600', requiresReference: true },
  { name: 'MTN MoMo', slug: 'mtn-momo', icon: 'smartphone', color: '#ffcc00', requiresReference: true },
  { name: 'Wave', slug: 'wave', icon: 'smartphone', color: '#1dc3ff', requiresReference: true },
  { name: 'Moov Money', slug: 'moov-money', icon: 'smartphone', color: '#0066cc', requiresReference: true },
  { name: 'Carte Bancaire', slug: 'carte-bancaire', icon: 'credit-card', color: '#6366f1', requiresReference: true },
  { name: 'Virement', slug: 'virement', icon: 'building', color: '#8b5cf6', requiresReference: true },
  { name: 'Chèque', slug: 'cheque', icon: 'file-text', color: '#f59e0b', requiresReference: true },
].map((method, index) => ({ ...method, sortOrder: index + 1 }))

/** Carries what an insurer pays of a sale; nobody chooses it at the till. */
const insurersShare = {
  name: 'Tiers payant',
  slug: 'tiers-payant',
  icon: 'shield',
  color: '#00794c',
  isActive: false,
  sortOrder: 90,
}

/**
 * `satisfies` checks the row against the table but keeps the types of its own values. Annotated as
 * `NewRow`, optional columns could be undefined where `eq` needs a value.
 */
const universalCover = {
  name: 'Couverture Maladie Universelle',
  shortName: 'CMU',
  kind: 'cmu',
  defaultRate: 70,
  scope: 'reimbursable',
  usesReferencePrice: true,
  requiresVoucher: true,
} satisfies NewRow<typeof InsurersTable>

/**
 * What isn't named here, such as `requiresVoucher`, is left to the column's default.
 */
const civilServantsMutual = {
  name: "Mutuelle Générale des Fonctionnaires et Agents de l'État",
  shortName: 'MUGEF-CI',
  kind: 'mutual',
  defaultRate: 70,
  scope: 'reimbursable',
} satisfies NewRow<typeof InsurersTable>

/**
 * Values are stored as text, numbers and switches included: '10' for the stock threshold, '1' for
 * printing receipts. The prefix 'CLI' is also written out in the code of the counter customer,
 * 'CLI0000', and the two have to be kept in step by hand.
 */
const settings: NewRow<typeof SettingsTable>[] = [
  { key: 'app_name', value: 'Korvalo', group: 'general' },
  { key: 'currency', value: 'CFA', group: 'general' },
  { key: 'currency_symbol', value: 'FCFA', group: 'general' },
  { key: 'currency_position', value: 'after', group: 'general' },
  { key: 'decimal_separator', value: ',', group: 'general' },
  { key: 'thousand_separator', value: ' ', group: 'general' },
  { key: 'timezone', value: 'Africa/Abidjan', group: 'general' },
  { key: 'date_format', value: 'dd/MM/yyyy', group: 'general' },
  { key: 'time_format', value: 'HH:mm', group: 'general' },
  { key: 'low_stock_threshold', value: '10', group: 'stock' },
  { key: 'auto_print_receipt', value: '1', group: 'pos' },
  { key: 'receipt_prefix', value: 'TKT', group: 'pos' },
  { key: 'customer_code_prefix', value: 'CLI', group: 'customers' },
]
