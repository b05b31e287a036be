/*
 * Pins down how the database wrapper behaves: nested transactions, callbacks after a commit,
 * reports of changed rows, a full disk, and the calls that write and read. Most tests share one
 * database, so those that add categories give their slugs a prefix of their own and a limit set on
 * the file is lifted again. The test of change reports takes a fresh database, since it counts on
 * the first product having id 1.
 */
import { and, eq, gte, inArray, isNotNull, like, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { expect, test, vi } from 'vitest'
import { Secret } from './Secret'
import { CategoriesTable, ProductReviewsTable, ProductsTable, SettingsTable, StockTable, UsersTable } from './tables'
import { testDatabase } from './testDatabase'

const db = testDatabase()

/**
 * Sorted by id, so the slugs come back in the order they were inserted.
 */
function categories(prefix: string): string[] {
  const rows = db
    .select()
    .from(CategoriesTable)
    .where(like(CategoriesTable.slug, `${prefix}%`))
    .orderBy(CategoriesTable.id)
  return rows.all().map(({ slug }) => slug)
}

function addCategory(slug: string, log?: string[]): void {
  db.insert(CategoriesTable, { name: slug, slug })
  // Registered after the insert, so a refused row has nothing to announce.
  if (log) db.afterCommit(() => log.push(slug))
}

test('an inner transaction that fails takes back only its own writes and announcements', () => {
  const announced: string[] = []
  db.transaction(() => {
    addCategory('n-before', announced)
    expect(() =>
      db.transaction(() => {
        addCategory('n-inner', announced)
        // This one succeeds, but only within a transaction that then fails, so its row and its
        // announcement are lost as well.
        db.transaction(() => addCategory('n-innermost', announced))
        throw new Error('refused')
      }),
    ).toThrow('refused')
    db.transaction(() => addCategory('n-after', announced))
    // Inner transactions have ended by now, yet callbacks wait for the outermost commit.
    expect(announced).toEqual([])
  })
  expect(categories('n-')).toEqual(['n-before', 'n-after'])
  expect(announced).toEqual(['n-before', 'n-after'])
  // With no transaction open there is nothing to wait for, and the callback runs immediately.
  db.afterCommit(() => announced.push('at once'))
  expect(announced).toHaveLength(3)
})

test('a transaction that fails, or doesn’t wait for its work, leaves nothing', () => {
  const announced: string[] = []
  const failing = () => {
    addCategory('f-one', announced)
    // The repeated slug breaks the unique constraint, and the first row has to go with it.
    addCategory('f-one', announced)
  }
  expect(() => db.transaction(failing)).toThrow('UNIQUE')
  // @ts-expect-error: work that waits doesn't compile either
  expect(() => db.transaction(async () => addCategory('f-two', announced))).toThrow('promise')
  // The async work had inserted its row before it returned a promise, and that is undone too. One
  // more write shows that no transaction was left open.
  addCategory('f-three')
  expect([categories('f-'), announced]).toEqual([['f-three'], []])
})

test('a full disk undoes the whole transaction and is told in French', () => {
  const full = () => {
    addCategory('d-one')
    db.insert(SettingsTable, { key: 'd', value: 'x'.repeat(1e6) })
  }
  // SQLite doesn't set this limit below the current size, so 1 means that the file can't grow: a
  // short row may still fit, a million characters can't.
  db.run(sql`PRAGMA max_page_count = 1`)
  expect(() => db.transaction(full)).toThrow('Le disque est plein')
  db.run(sql`PRAGMA max_page_count = 1000000`)
  expect(categories('d-')).toEqual([])
  // With room again the same work succeeds, which also shows that d-one was gone: its slug is
  // unique.
  db.transaction(full)
})

test('what SQLite itself has undone isn’t written on piece by piece', () => {
  db.run(sql`CREATE TABLE small (text)`)
  db.run(sql`PRAGMA max_page_count = 1`)
  const goOn = () => {
    addCategory('p-one')
    // On a full disk SQLite can roll back the outer transaction along with the inner one. The
    // error is swallowed here, so p-two would otherwise be written alone, outside any transaction.
    expect(() => db.transaction(() => db.run(sql`INSERT INTO small VALUES (zeroblob(1000000))`))).toThrow()
    addCategory('p-two')
  }
  // The outer transaction fails with the disk's message although its work had caught the error.
  expect(() => db.transaction(goOn)).toThrow('Le disque est plein')
  db.run(sql`PRAGMA max_page_count = 1000000`)
  expect(categories('p-')).toEqual([])
  addCategory('p-three')
  expect(categories('p-')).toEqual(['p-three'])
})

test('each commit tells which rows it has changed, and what was undone is not told', () => {
  const shop = testDatabase()
  const told: [string, number[]][][] = []
  // Copies each report into an array of topics with their ids, to compare them whole.
  shop.onCommit(changes => told.push([...changes]))
  const product = (sku: string) => shop.insert(ProductsTable, { name: sku, sku })
  shop.transaction(() => {
    product('one')
    const stock = { productId: 1, quantity: 5 }
    shop.upsert(StockTable, stock, [StockTable.productId, StockTable.variantId], { quantity: 5 })
    expect(() =>
      shop.transaction(() => {
        product('two')
        throw new Error('refused')
      }),
    ).toThrow()
  })
  // Moves the stock row from product 1 to 9, so both products have changed.
  shop.update(StockTable, { productId: 9 }, eq(StockTable.productId, 1))
  shop.transaction(() => shop.select().from(ProductsTable).all())
  // Two reports for three calls: the first names product 1 once, though its row and its stock were
  // written, and leaves out the refused product. The second holds the new and the old product, 9
  // and 1. A transaction that only reads tells nothing.
  expect(told).toEqual([[['catalogue', [1]]], [['catalogue', [9, 1]]]])
})

test('a written transaction is never reported as failed', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const announced: string[] = []
  db.transaction(() => {
    // Fails once the rows are already committed: the fault is logged, the next callback still
    // runs, and the caller sees no error.
    db.afterCommit(() => {
      throw new Error('printer away')
    })
    addCategory('w-one', announced)
  })
  expect([categories('w-'), announced, log.mock.calls.length]).toEqual([['w-one'], ['w-one'], 1])
  log.mockRestore()
})

test('an upsert keeps what it isn’t told to change, and an ignored insert keeps all', () => {
  // For a known product, the new reason replaces the old one, but a null list keeps the stored
  // one: excluded is the row that the conflict turned away.
  const flag = (reason: 'conflict' | 'import', suggestedList: 'narcotic' | null) =>
    db.upsert(ProductReviewsTable, { productId: 7, reason, suggestedList }, [ProductReviewsTable.productId], {
      reason,
      suggestedList: sql`coalesce(excluded.suggested_list, ${ProductReviewsTable.suggestedList})`,
    })
  flag('conflict', 'narcotic')
  // The reason becomes 'import' while the list stays 'narcotic'.
  flag('import', null)
  // False says that a row was already there and is untouched, true that one was added.
  expect(db.insertIgnore(ProductReviewsTable, { productId: 7, reason: 'conflict' })).toBe(false)
  expect(db.insertIgnore(ProductReviewsTable, { productId: 8 })).toBe(true)
  const reviews = db.select().from(ProductReviewsTable).all()
  expect(reviews).toMatchObject([{ productId: 7, reason: 'import', suggestedList: 'narcotic' }, { productId: 8 }])
})

test('updates and deletes change what their condition selects, and nothing without one', () => {
  const id = db.insert(SettingsTable, { key: 'u-one', value: 'a' })
  const one = eq(SettingsTable.id, id)
  // An undefined value means that the column is left alone; nothing remains to set, and no row
  // counts as changed.
  expect(db.update(SettingsTable, { value: undefined }, one)).toBe(0)
  expect(db.update(SettingsTable, { value: sql`value || ${'b'}`, group: 'pos' }, one)).toBe(1)
  expect(db.select().from(SettingsTable).where(one).get()).toMatchObject({ value: 'ab', group: 'pos', type: 'text' })
  // Without arguments, and() gives undefined. A condition that got lost this way has to throw, or
  // the whole table would be hit.
  expect(() => db.delete(SettingsTable, and())).toThrow()
  expect(() => db.update(SettingsTable, { value: null }, and())).toThrow()
  // The result is the number of rows removed, so repeating the delete gives 0.
  expect([db.delete(SettingsTable, one), db.delete(SettingsTable, one)]).toEqual([1, 0])
})

test('selects join, pick columns and take dates and booleans, in drizzle’s words and in SQL’s', () => {
  const categoryId = db.insert(CategoriesTable, { name: 'Sirops', slug: 's-sirops' })
  const createdAt = new Date('2024-03-05T10:20:30Z')
  db.insert(ProductsTable, { name: 'Sirop', sku: 'S1', categoryId, createdAt })
  // Shares the date of the other product but has no category and is inactive: the left join shows
  // null for it, and only the boolean keeps it out below.
  db.insert(ProductsTable, { name: 'Savon', sku: 'S2', createdAt, isActive: false })

  const joined = db
    .select({ name: ProductsTable.name, category: CategoriesTable.name })
    .from(ProductsTable)
    .leftJoin(CategoriesTable, eq(CategoriesTable.id, ProductsTable.categoryId))
    .where(gte(ProductsTable.createdAt, createdAt))
    .orderBy(ProductsTable.name)
  expect(joined.all()).toEqual([
    { name: 'Savon', category: null },
    { name: 'Sirop', category: 'Sirops' },
  ])
  // A boolean and a Date go into raw SQL as they are and have to match what the columns store.
  const active = sql`${ProductsTable.isActive} = ${true} AND ${ProductsTable.createdAt} = ${createdAt}`
  expect(db.select({ sku: ProductsTable.sku }).from(ProductsTable).where(active).all()).toEqual([{ sku: 'S1' }])
  expect(db.get(sql`SELECT count(*) AS count FROM ${ProductsTable} WHERE ${active}`)).toEqual({ count: 1 })
})

test('any stored boolean but 0 is true, and a digest is a secret', () => {
  // A CHECK constraint could otherwise refuse the 2.
  db.run(sql`PRAGMA ignore_check_constraints = ON`)
  db.run(sql`UPDATE ${UsersTable} SET is_active = 2`)
  const user = db.select().from(UsersTable).get()
  expect(user).toMatchObject({ isActive: true, password: expect.any(Secret), pinCode: expect.any(Secret) })
})

test('lists, subqueries and aliases work in every condition', () => {
  const [parent, child] = ['a-parent', 'a-child'].map(slug => db.insert(CategoriesTable, { name: slug, slug }))
  db.update(CategoriesTable, { parentId: parent }, inArray(CategoriesTable.id, [child!]))
  // A second name for the same table, so that a row can be joined to its own parent.
  const parents = alias(CategoriesTable, 'parents')
  const ofParent = eq(parents.id, CategoriesTable.parentId)
  const pairs = db.select({ slug: CategoriesTable.slug, parent: parents.slug }).from(CategoriesTable)
  // The parent itself has no parentId, so the inner join drops it.
  expect(pairs.innerJoin(parents, ofParent).all()).toEqual([{ slug: 'a-child', parent: 'a-parent' }])
  const children = db
    .select({ id: CategoriesTable.id })
    .from(CategoriesTable)
    .where(isNotNull(CategoriesTable.parentId))
  // The subquery runs within the delete; only a-child has a parent, so one row goes.
  expect(db.delete(CategoriesTable, inArray(CategoriesTable.id, children))).toBe(1)
})
