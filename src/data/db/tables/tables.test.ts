/*
 * Guards the database schema against changes that go unnoticed. The first tests check the list of
 * tables and the SQL made from them, the next ties that SQL to the schema version, and the last
 * writes and reads a row in each table of a fresh database in memory.
 */
import Database from 'better-sqlite3'
import { getTableName, is, sql } from 'drizzle-orm'
import { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { expect, test } from 'vitest'
import { AppDatabaseBase } from '../AppDatabaseBase'
import { fieldsOf, kindOf } from '../columns'
import { createTableText } from '../createTableText'
import { prepareConnection } from '../openDatabaseFile'
import { Secret } from '../Secret'
import { schemaVersion } from '../schema/prepareSchema'
import { sha256Hex } from '../sha256Hex'
import { testOwner } from '../testDatabase'
import * as tables from '.'

// The sets are compared without regard to order or repeats, so the length is what reveals a table
// listed twice.
test('every table is created, once', () => {
  const defined = Object.values(tables).filter(value => is(value, SQLiteTable))
  expect(new Set(tables.allSchemaEntities)).toEqual(new Set(defined))
  expect(tables.allSchemaEntities).toHaveLength(62)
})

test.each([
  [
    tables.UsersTable,
    `"users" ("id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "email" TEXT NOT NULL UNIQUE, "phone" TEXT NULL, "password" TEXT NOT NULL, "pin_code" TEXT NULL, "avatar" TEXT NULL, "role_id" INTEGER NOT NULL REFERENCES roles (id), "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)), "last_login_at" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL, "deleted_at" INTEGER NULL);`,
  ],
  [
    tables.RolePermissionsTable,
    `"role_permissions" ("role_id" INTEGER NOT NULL REFERENCES roles (id), "permission_id" INTEGER NOT NULL REFERENCES permissions (id), PRIMARY KEY ("role_id", "permission_id"));`,
  ],
  [
    tables.StockTable,
    `"stock" ("id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL, "variant_id" INTEGER NULL, "quantity" REAL NOT NULL DEFAULT 0.0, "reserved_quantity" REAL NOT NULL DEFAULT 0.0, "location" TEXT NULL, "last_updated_at" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), UNIQUE ("product_id", "variant_id"));`,
  ],
])('a table is created as the files in the shops have it', (table, text) => {
  expect(createTableText(table)).toBe(`CREATE TABLE IF NOT EXISTS ${text}`)
})

// The hash covers the SQL of all tables in their listed order, so a new column, another default or
// a moved table changes it. The version and the hash stand in one expectation, to be updated
// together.
test('a changed table comes with a new schema version, without which the shops’ files never get it', () => {
  const texts = tables.allSchemaEntities.map(createTableText).join('\n')
  expect([schemaVersion, sha256Hex(texts)]).toEqual([
    18,
    '28c2dbd88cb5f90fab9f7f99566901594ec61832688bd4502ba43ae15890c6ef',
  ])
})

/**
 * One value for each kind of column. Date(0) is 0 in seconds as in milliseconds, so it comes back
 * unchanged from either.
 */
const samples = { text: 'x', secret: new Secret('x'), real: 2.5, integer: 7, boolean: true, datetime: new Date(0) }

test('every table takes a row of its required fields alone, and gives it back in full', () => {
  const connection = new Database(':memory:')
  prepareConnection(connection, testOwner)
  // The sample ids are all 7 and point to no existing row: with foreign keys on, a user with
  // roleId 7 would be refused.
  connection.pragma('foreign_keys = OFF')
  const db = new AppDatabaseBase(() => connection)
  for (const table of tables.allSchemaEntities) {
    const fields = fieldsOf(table)
    const given = Object.fromEntries(
      fields.filter(({ required }) => required).map(({ field, column }) => [field, samples[kindOf(column)]]),
    )
    db.insert(table, given as never)
    // Tables may hold rows from the preparation already; the highest rowid picks the one just
    // inserted.
    const row = db.select().from(table).orderBy(sql`rowid DESC`).get()
    expect(row, getTableName(table)).toMatchObject(given)
    // A field that comes back null must belong to a column that allows it, or the row's type would
    // promise a value that the database does not hold.
    const empty = fields.filter(({ field }) => row?.[field as never] === null)
    expect(empty.filter(({ column }) => column.notNull)).toEqual([])
  }
})
