/*
 * Checks that opening a database file brings it to the current schema, whether it is new, old,
 * half-finished or from a later version. The tests open a connection with `prepareConnection`
 * through `opened`, mostly on a file from `olderFile`, and compare the result with a new file or
 * with the state before. The helpers at the end turn structure, seeded rows and shop rows into
 * lists of text, so that two files can be compared with a plain `toEqual`. Where nothing at all
 * may change, the serialized bytes are compared instead.
 */
import Database from 'better-sqlite3'
import { sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { AppDatabaseBase } from '../AppDatabaseBase'
import { prepareConnection } from '../openDatabaseFile'
import { sha256Hex } from '../sha256Hex'
import { allSchemaEntities } from '../tables'
import { testOwner } from '../testDatabase'
import { olderFile } from './olderFile'
import { schemaVersion } from './prepareSchema'
import { seededOwner } from './seededOwner'

/**
 * Counts from 1 to `schemaVersion` inclusive. The current version belongs here too, because
 * `olderFile` takes the indexes and own tables away from that file as well.
 */
const versions = Array.from({ length: schemaVersion }, (_, index) => index + 1)

test('a new file holds what a shop starts with', () => {
  const connection = opened(new Database(':memory:'))
  const counts = ['roles', 'price_types', 'units', 'tax_rates', 'payment_methods', 'insurers', 'customers', 'settings']
  // The 17 units are ten general ones and seven for pharmacies; the 9 payment methods are eight
  // for the till and the insurers' share.
  expect(counts.map(table => list(connection, `SELECT count(*) FROM ${table}`)[0])).toEqual([5, 4, 17, 2, 9, 2, 1, 13])
  expect(list(connection, "SELECT value FROM settings WHERE key = 'thousand_separator'")).toEqual([' '])
  // The join shows that the fixed role id 1 of the built-in account really is the 'super-admin'
  // role.
  expect(list(connection, 'SELECT u.email || r.slug FROM users u JOIN roles r ON r.id = u.role_id')).toEqual([
    `${testOwner.ownerEmail}super-admin`,
  ])
  expect(structure(connection).indexes.filter(index => index.includes(' idx_'))).toHaveLength(16)
  // Foreign keys are off during the preparation, so this also checks that they are on again
  // afterwards.
  expect([
    connection.pragma('user_version', { simple: true }),
    connection.pragma('foreign_keys', { simple: true }),
  ]).toEqual([schemaVersion, 1])
})

test.each(versions)('a file of version %i becomes like a new one and keeps its rows', version => {
  const connection = opened(new Database(olderFile(version)))
  const fresh = opened(new Database(':memory:'))

  const { columns, indexes } = structure(connection)
  // `createIndexes` is given the version, and a file of version 1 ends up with four indexes that a
  // new file doesn't have. Containment together with the exact length allows those four and no
  // others.
  const ownIndexes = version === 1 ? 4 : 0
  expect(columns).toEqual(structure(fresh).columns)
  expect(indexes).toEqual(expect.arrayContaining(structure(fresh).indexes))
  expect(indexes).toHaveLength(structure(fresh).indexes.length + ownIndexes)
  expect(seededRows(connection)).toEqual(seededRows(fresh))
  // The due dates are the same for each version, though files below 6 have lost the column. Below
  // 13 there are no prescriptions to build a register from, and below 12 no `remote_id` that tells
  // which products to review.
  expect(shopRows(connection)).toEqual({
    dueDates: ['TKT1 2024-04-04 10:20:30', 'TKT2 '],
    register: version < 13 ? [] : ['ORD1 Tramadol list1 2.0'],
    reviews: version < 12 ? [] : ['Importé'],
  })

  // Comparing bytes also catches changes that the row queries above don't look at.
  const before = connection.serialize()
  expect(opened(connection).serialize().equals(before), 'a second opening changes nothing').toBe(true)
})

test('what a file of this version holds is read, and written back as it was', () => {
  const connection = opened(new Database(olderFile(schemaVersion)))
  const db = new AppDatabaseBase(() => connection)
  const before = everyRow(connection)
  // Takes row 1 of each table through the column types and back, so a type that reads a value
  // differently from how it writes it shows up as a changed row. Tables without a row 1 drop out
  // of the list.
  const written = allSchemaEntities.filter(table => {
    const row = db.select().from(table).where(sql`rowid = 1`).get()
    return row && db.update(table, row, sql`rowid = 1`)
  })
  // Without this the test would pass even if hardly any table had a row to write.
  expect(written.length).toBeGreaterThan(15)
  expect(everyRow(connection)).toEqual(before)
})

test('an upgrade that an older program left half-done is finished', () => {
  const connection = new Database(olderFile(17))
  // The file has the tables and columns of version 17 but claims to be version 1, so the upgrade
  // meets much of its work already done. It must neither fail on that nor add the shop's rows
  // twice.
  connection.pragma('user_version = 1')
  expect(shopRows(opened(connection))).toEqual(shopRows(opened(new Database(olderFile(17)))))
})

test('a failed upgrade leaves the file as it was and succeeds once its cause is gone', () => {
  const connection = new Database(olderFile(9))
  // In a file of version 9 the roles have their former names, so the upgrade updates them and hits
  // the trigger. By then tables have been created, and the rollback must undo those too.
  connection.exec("CREATE TRIGGER full_disk BEFORE UPDATE ON roles BEGIN SELECT RAISE(ABORT, 'disk full'); END")
  const before = connection.serialize()
  expect(() => opened(connection)).toThrow('disk full')
  expect(connection.serialize().equals(before)).toBe(true)
  connection.exec('DROP TRIGGER full_disk')
  expect(opened(connection).pragma('user_version', { simple: true })).toBe(schemaVersion)
})

// Version 0 is a creation that never wrote its number; at the current version `prepareSchema`
// skips the upgrade steps but still has to seed.
test.each([0, schemaVersion])('a creation that stopped after the roles is finished, at version %i', version => {
  const connection = opened(new Database(':memory:'))
  const complete = everyRow(connection)
  connection.pragma('foreign_keys = OFF')
  for (const table of tables(connection)) {
    // Clearing `sqlite_sequence` lets ids start at 1 again. Otherwise the refilled rows would get
    // higher ids than in `complete`.
    if (table !== 'roles') connection.exec(`DELETE FROM ${table}; DELETE FROM sqlite_sequence WHERE name = '${table}'`)
  }
  connection.pragma(`user_version = ${version}`)
  expect(everyRow(opened(connection))).toEqual(complete)
})

test('rows that name missing ones, hold unknown words or were renamed survive an upgrade', () => {
  const connection = new Database(olderFile(9))
  // SQLite would refuse the rows below, which point at missing roles, permissions and customers,
  // if foreign keys were on.
  connection.pragma('foreign_keys = OFF')
  connection.exec(`UPDATE users SET role_id = 77;
    INSERT INTO role_permissions (role_id, permission_id) VALUES (88, 99);
    UPDATE roles SET name = 'Associée' WHERE slug = 'admin';
    UPDATE sales SET customer_id = 999, status = 'archivée' WHERE id = 2`)
  opened(connection)
  expect(list(connection, 'SELECT role_id FROM users')).toEqual([77])
  // The upgrade renames the built-in roles, but a name that the shop chose itself has to stay.
  expect(list(connection, "SELECT name FROM roles WHERE slug = 'admin'")).toEqual(['Associée'])
  expect(list(connection, 'SELECT permission_id FROM role_permissions WHERE role_id = 88')).toEqual([99])
  expect(list(connection, 'SELECT status || customer_id FROM sales WHERE id = 2')).toEqual(['archivée999'])
})

test('a file of a later version keeps its number', () => {
  const connection = opened(new Database(':memory:'))
  connection.pragma(`user_version = ${schemaVersion + 1}`)
  expect(opened(connection).pragma('user_version', { simple: true })).toBe(schemaVersion + 1)
})

test('a file remembers the account it was seeded with when the settings change', () => {
  const connection = opened(new Database(':memory:'))
  // The second opening brings other settings, but `recordSeededOwner` finds its row and leaves it.
  // The stored password is a digest, so it is compared with the hash of the first one.
  prepareConnection(connection, { ownerEmail: 'autre@korvalo.test', ownerPassword: 'autre', ownerPin: '111111' })
  const owner = seededOwner(new AppDatabaseBase(() => connection))
  expect(owner.email).toBe(testOwner.ownerEmail)
  expect(owner.password.reveal()).toBe(sha256Hex(testOwner.ownerPassword))
  expect(list(connection, 'SELECT password FROM users')).toEqual([owner.password.reveal()])
})

function opened(connection: Database.Database): Database.Database {
  prepareConnection(connection, testOwner)
  return connection
}

/**
 * `pluck` returns the first column alone, which is why the queries join their columns into one
 * text. In SQLite `||` with a NULL gives NULL, hence the `ifnull` around values that may be
 * missing.
 */
function list(connection: Database.Database, query: string): unknown[] {
  return connection.prepare(query).pluck().all()
}

/** Columns may stand in another order in an upgraded file. */
function structure(connection: Database.Database) {
  // A column's line holds its table, name, type, NOT NULL flag, key position and default. UNIQUE
  // constraints get lines of their own, because their automatic indexes have no SQL text and `sql
  // > ''` leaves them out of `indexes`.
  return {
    columns: list(
      connection,
      `SELECT m.name || ' ' || c.name || ' ' || c.type || c."notnull" || c.pk || ifnull(c.dflt_value, '') AS line
        FROM sqlite_master m, pragma_table_info(m.name) c WHERE m.type = 'table'
      UNION ALL SELECT m.name || ' unique ' || group_concat(c.name)
        FROM sqlite_master m, pragma_index_list(m.name) i, pragma_index_info(i.name) c
        WHERE i.origin = 'u' GROUP BY i.name
      ORDER BY line`,
    ),
    indexes: list(connection, "SELECT sql FROM sqlite_master WHERE type = 'index' AND sql > ''") as string[],
  }
}

/**
 * Sorting by id makes the order of roles, units and methods part of the comparison; grants are
 * sorted by their text, so the order in which they were given doesn't matter.
 */
function seededRows(connection: Database.Database) {
  return {
    roles: list(connection, 'SELECT slug || name || description || is_system FROM roles ORDER BY id'),
    grants: list(
      connection,
      `SELECT r.slug || ' ' || p.slug AS line FROM role_permissions g
        JOIN roles r ON r.id = g.role_id JOIN permissions p ON p.id = g.permission_id ORDER BY line`,
    ),
    units: list(connection, 'SELECT name || symbol || allow_decimals FROM units ORDER BY id'),
    methods: list(connection, 'SELECT slug || is_active || is_cash || sort_order FROM payment_methods ORDER BY id'),
    insurers: list(connection, 'SELECT name || short_name || kind || default_rate || requires_voucher FROM insurers'),
  }
}

function shopRows(connection: Database.Database) {
  // Due dates are stored in seconds. A sale without one gives its reference and a space, as in
  // 'TKT2 '.
  return {
    dueDates: list(connection, "SELECT reference || ' ' || ifnull(datetime(due_date, 'unixepoch'), '') FROM sales"),
    register: list(
      connection,
      `SELECT p.number || ' ' || i.product_name || ' ' || i.prescription_list || ' ' || i.quantity
        FROM prescription_items i JOIN prescriptions p ON p.id = i.prescription_id`,
    ),
    reviews: list(connection, 'SELECT name FROM product_reviews r JOIN products p ON p.id = r.product_id'),
  }
}

/** All but the moments of the inserts. */
function everyRow(connection: Database.Database) {
  return tables(connection).map(table => {
    const rows = connection.prepare(`SELECT * FROM ${table}`).all() as object[]
    return [table, rows.map(row => ({ ...row, created_at: null }))]
  })
}

/**
 * Leaves out SQLite's internal tables, such as `sqlite_sequence`.
 */
function tables(connection: Database.Database) {
  return list(
    connection,
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'",
  ) as string[]
}
