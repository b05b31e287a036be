/*
 * Checks through real inserts and updates which values are refused, with what message, and how
 * that message masks secrets. The tests share one database, and the expected texts are spelled out
 * in full, so a changed wording in `checkIntegrity` fails here.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { digestOf } from './digestOf'
import { CustomersTable, ProductsTable, RolesTable, SalesTable, UsersTable } from './tables'
import { testDatabase } from './testDatabase'

const db = testDatabase()

const required = "This value was required, but isn't present"
const notNullable = "This column is not nullable and doesn't have a default value. Null fields thus can't be inserted."

// The failures are listed in the order of the table's columns. Leaving out `isSystem` is accepted,
// as the first case shows, but giving null for it is not.
test.each([
  ['nothing given', {}, [`name: ${required}`, `slug: ${required}`]],
  ['an empty name', { name: '', slug: 'a' }, ['name: Must at least be 1 characters long.']],
  ['a name too long', { name: 'é'.repeat(51), slug: 'a' }, ['name: Must at most be 50 characters long.']],
  ['null', { name: 'a', slug: 'b', isSystem: null }, [`isSystem: ${notNullable}`]],
])('an insert with %s is refused field by field', (_, values, failures) => {
  const lines = failures.map(failure => `• ${failure}\n`).join('')
  expect(() => db.insert(RolesTable, values as never)).toThrow(
    expect.objectContaining({
      name: 'InvalidDataException',
      message: expect.stringMatching(/^Sorry, RolesCompanion\(id: Value\.absent\(\), name: /),
    }),
  )
  expect(() => db.insert(RolesTable, values as never)).toThrow(` cannot be used for that because: \n${lines}`)
})

test('a bound counts letters, not bytes, and an update checks what it gives', () => {
  // Fifty é take 100 bytes in UTF-8 but have a length of 50, so they just fit; the 51 above don't.
  const id = db.insert(RolesTable, { name: 'é'.repeat(50), slug: 'longest' })
  expect(db.update(RolesTable, { description: null }, eq(RolesTable.id, id))).toBe(1)
  expect(() => db.update(RolesTable, { slug: '' }, eq(RolesTable.id, id))).toThrow('slug: Must at least be 1')
})

// Row 1 needn't exist: the values are refused before an UPDATE is even prepared.
test.each([
  ['name', 7, 'Must be a text.'],
  ['costPrice', '5', 'Must be a finite number.'],
  ['costPrice', Number.POSITIVE_INFINITY, 'Must be a finite number.'],
  ['costPrice', Number.NaN, 'Must be a finite number.'],
  ['lowStockThreshold', 2.5, 'Must be a whole number.'],
  ['isActive', 1, 'Must be true or false.'],
  ['updatedAt', new Date('hier'), 'Must be a valid date.'],
])('%s takes no %o, though SQLite would', (field, value, failure) => {
  const change = { [field]: value } as never
  expect(() => db.update(ProductsTable, change, eq(ProductsTable.id, 1))).toThrow(`• ${field}: ${failure}`)
})

test('a word unknown to its column doesn’t compile, but is read from a file that holds it', () => {
  const sale = { reference: 'TKT1', userId: 1, priceTypeId: 1 }
  // @ts-expect-error
  const id = db.insert(SalesTable, { ...sale, status: 'complted' })
  // Only the compiler knows the allowed words. At run time any string passes for a text, so the
  // misspelt status is stored and read back unchanged.
  expect(db.select().from(SalesTable).where(eq(SalesTable.id, id)).get()).toMatchObject({ status: 'complted' })
})

test('a refused write shows its values but no digest', () => {
  const password = digestOf('pharmacie')
  const user = { name: '', email: 'a@b.ci', password, roleId: 1 }
  expect(() => db.insert(UsersTable, user)).toThrow('password: Value(•••), pinCode: Value.absent()')
  // The plain string is itself at fault in a secret column, yet must not be shown. The pattern
  // matches only a message without it, and the `s` flag lets the dot cross the line breaks between
  // failures.
  expect(() => db.insert(UsersTable, { ...user, password: 'pharmacie' } as never)).toThrow(/^((?!pharmacie).)*$/s)
  const customer = { code: 'CLI0001', name: '', creditLimit: 5000, paymentTermDays: 30, notes: null }
  // The same kind of number prints differently by column: 5000 in a real column as 5000.0, 30 in
  // an integer column as 30.
  expect(() => db.insert(CustomersTable, customer)).toThrow(
    /notes: Value\(null\), .*creditLimit: Value\(5000\.0\), paymentTermDays: Value\(30\)/,
  )
})
