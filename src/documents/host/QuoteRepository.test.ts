/*
 * Runs quotes and sale invoices against a test database: which drafts are refused, how numbers
 * follow each other, which discounts need a right, and when a quote expires. The tests share the
 * database, the repositories and the list of drawn names, so rows of one test are still there in
 * the next. User 1 may give discounts; the added cashier may not, which is why the tests switch
 * between the two.
 */
import { tmpdir } from 'node:os'
import { sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { agreedBefore } from '../../auth/host/approvals'
import { authoriserOf } from '../../auth/host/demandRight'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { QuotesTable, SalesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import type { PdfDocuments } from '../../printing/host/PdfDocuments'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { ShopIdentity } from '../../settings/host/ShopIdentity'
import { isExpired, type QuoteDetails, type QuoteDraft, quoteLook, quoteTotals } from '../Quote'
import { QuoteRepository } from './QuoteRepository'
import { SaleInvoices } from './SaleInvoices'

const db = testDatabase()
const cashier = addTestUser(db)
const shop = new ShopIdentity(new SettingsRepository(db), tmpdir())
const drawn: string[] = []
/**
 * Stands in for the drawing of PDFs and keeps only the name it is given, which for an invoice is
 * its number.
 */
const documents = { draw: async (_: string, __: unknown, name: string) => drawn.push(name) } as unknown as PdfDocuments
const quotes = new QuoteRepository(db, shop, documents)
const products = new ProductRepository(db)
/**
 * One line carries 180.54 of tax. Two of them tell rounding once (361.08 to 361) from rounding
 * each line (181 twice, 362). The spaces around the description and the client's name check that
 * saving trims them.
 */
const line = { productId: null, description: ' Transport ', quantity: 1, unitPrice: 1003, taxRate: 18 }
const draft: QuoteDraft = {
  customerId: null,
  customerName: ' Clinique ',
  lines: [line, line],
  discountAmount: 0,
  validUntil: null,
  notes: '',
}
const save = (changes: Partial<QuoteDraft> = {}, id?: number) =>
  actingAs(1, () => quotes.save(id, { ...draft, ...changes }))
const year = new Date().getFullYear()

// Each row breaks one rule of a draft that is otherwise valid. Its total is 2006 + 361 = 2367, so
// 2368 is the smallest whole discount to be refused.
test.each<[string, Partial<QuoteDraft>]>([
  ['Chaque ligne doit avoir une désignation', { lines: [{ ...line, description: ' ' }] }],
  ['Ajoutez au moins une ligne', { lines: [] }],
  ['Quantité ou prix invalide', { lines: [{ ...line, quantity: 0 }] }],
  ['La remise dépasse le total du devis', { discountAmount: 2368 }],
  ['Indiquez le client', { customerName: ' ' }],
])('refuses: %s', (message, changes) => {
  expect(() => save(changes)).toThrow(message)
})

test('the tax of a quote is rounded once', () => {
  expect(quoteTotals({ ...draft, discountAmount: 300 })).toMatchObject({ subtotal: 2006, taxAmount: 361, total: 2067 })
})

test('a quote keeps its number, and nobody changes it once it is at the till', () => {
  // The next number must be 0013: the reference ending in 12a neither counts nor disturbs the
  // search, though it was added last.
  db.insert(QuotesTable, { reference: `DEV-${year}-0012` })
  db.insert(QuotesTable, { reference: `DEV-${year}-12a` })
  const id = save()
  const edit = (changes: Partial<QuoteDraft>) => actingAs(1, () => quotes.save(id, changes))
  edit({ discountAmount: 500 })
  // Leaves the discount out, which must keep the one just saved: 2367 - 500 = 1867.
  edit({ notes: 'Sous huitaine' })
  expect(quotes.loadQuote(id)).toMatchObject({
    quote: { reference: `DEV-${year}-0013`, customerName: 'Clinique', notes: 'Sous huitaine', total: 1867 },
    items: [{ description: 'Transport', sortOrder: 0 }, { sortOrder: 1 }],
  })
  quotes.markSent(id)
  quotes.setStatus(id, 'refused')
  // Has no effect on a refused quote. Were it "sent" again, the first conversion below would go
  // through.
  quotes.markSent(id)
  const discount = (discountAmount: number) =>
    actingAs(cashier, () => quotes.save(id, { ...draft, notes: 'Sous huitaine', discountAmount }))
  // The cashier may save the 500 again because it is already agreed; 600 differs from it and needs
  // the right.
  discount(500)
  expect(() => discount(600)).toThrow('Il faut le droit')
  const convert = () => actingAs(cashier, () => quotes.convert(id, 'cart'))
  expect(convert).toThrow('Ce devis ne peut plus être vendu.')
  quotes.setStatus(id, 'accepted')
  convert()
  expect(() => save({}, id)).toThrow("il n'est plus modifiable")
  // The cart may have this discount, and no larger one.
  const authoriserOfDiscount = (amount: number) =>
    actingAs(cashier, () => authoriserOf('pos.discount', { key: 'cart', amount }))
  expect([500, 501].map(authoriserOfDiscount)).toEqual([agreedBefore, undefined])
})

test('an article below its price in the catalogue takes the right to discounts, once', () => {
  const productId = products.insertProduct({ name: 'Tensiomètre', sku: 'TENSIO' })
  products.setPrice(productId, 1, 1000.3333)
  const lines = (unitPrice: number, quantity: number) => [line, { ...line, productId, unitPrice, quantity }]
  const id = save({ lines: lines(900, 2) })
  const newDiscount = (changes: Partial<QuoteDraft>, id?: number) =>
    actingAs(cashier, () => quotes.newDiscount(id, changes))
  // Two pieces at 900 are agreed in the saved quote. Turning the lines round changes nothing, a
  // third piece lets off 100 more, and a piece fewer doesn't make up for a new discount of 50. In
  // the first case the price differs only beyond the second decimal; over 1000 pieces that would
  // be 3.3, yet none of it may count.
  expect([
    newDiscount({ lines: lines(1000.33, 1000) }),
    newDiscount({ lines: lines(900, 2).reverse() }, id),
    newDiscount({ lines: lines(900, 3) }, id),
    newDiscount({ lines: lines(900, 1), discountAmount: 50 }, id),
  ]).toEqual([0, 0, 100, 50])
  // A new quote has nothing agreed to compare with, so a single piece at 900 is enough to need the
  // right.
  expect(() => actingAs(cashier, () => quotes.save(undefined, { ...draft, lines: lines(900, 1) }))).toThrow('le droit')
})

// A price that is too low and a tax that is too low count apart, and a surplus in one doesn't make
// up for the other. At 1180 without tax the client pays as much as in the catalogue, yet the
// missing 180 of tax counts. At 900 the gap is 100 plus its 18 %, so 118, even when the line has
// 20 % of tax.
test.each([
  // price and tax of the line, for an article of 1000 with 18 %: what the client is let off
  [1000, 18, 0],
  [1000, 0, 180],
  [1180, 0, 180],
  [900, 18, 118],
  [900, 20, 118],
])('%i with %i %% of tax in a quote', (unitPrice, taxRate, discount) => {
  const taxRateId = db.get<{ id: number }>(sql`select id from tax_rates where rate = 18`)!.id
  const productId = products.insertProduct({ name: 'Masques', sku: `${unitPrice}-${taxRate}`, taxRateId })
  products.setPrice(productId, 1, 1000)
  const lines = [{ ...line, productId, unitPrice, taxRate }]
  expect(actingAs(cashier, () => quotes.newDiscount(undefined, { lines }))).toBe(discount)
})

const quote = (validUntil: Date | null, status = 'sent') => ({ validUntil, status }) as QuoteDetails['quote']

test('a quote of an unknown status is shown as a draft', () => {
  expect(quoteLook(quote(null, 'archived')).label).toBe('Brouillon')
})

test('a quote holds all through its last day', () => {
  const now = new Date(2027, 0, 5, 15)
  const yesterday = new Date(2027, 0, 4)
  // The stored midnight has passed by 15:00, but it is compared with the start of today, so the
  // quote still holds.
  expect(isExpired(quote(new Date(2027, 0, 5)), now)).toBe(false)
  expect([isExpired(quote(yesterday), now), isExpired(quote(yesterday, 'accepted'), now)]).toEqual([true, false])
})

test('a sale keeps the number of its first invoice; a cancelled one gets none', async () => {
  db.insert(SalesTable, { reference: 'T1', userId: 1, priceTypeId: 1, invoiceNumber: `FAC-${year}-0999` })
  const saleId = db.insert(SalesTable, { reference: 'T2', userId: 1, priceTypeId: 1 })
  const invoices = new SaleInvoices(db, shop, documents)
  const cancelled = { reference: 'T3', userId: 1, priceTypeId: 1, status: 'cancelled' } as const
  // The refused sale must use up no number: the next one drawn still gets 1000.
  await expect(invoices.draw(db.insert(SalesTable, cancelled))).rejects.toThrow('annulée')
  await invoices.draw(saleId)
  await invoices.draw(saleId)
  expect(drawn).toEqual([`FAC-${year}-1000`, `FAC-${year}-1000`])
  expect(db.get(sql`select invoice_number from ${SalesTable} where id = ${saleId}`)).toEqual({
    invoice_number: `FAC-${year}-1000`,
  })
})
