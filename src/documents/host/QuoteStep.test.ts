/*
 * Follows a quote through the till: written, converted into carts, sold, cancelled and sold again
 * in part, with the repositories working on a test database. The key of a cart ties its conversion
 * to the sale made from it, so each cart gets its own. The second test puts the question of
 * QuoteStep directly, to see when a cashier needs approval for the price of a quote.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { PermissionOverrideService } from '../../auth/host/PermissionOverrideService'
import { type Cart, type CartLine, cartTotal, emptyCart } from '../../cart/Cart'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import { SaleCancellation } from '../../checkout/host/SaleCancellation'
import type { SaleInHand } from '../../checkout/SaleStep'
import { formatMoney } from '../../common/format'
import { PromotionsTable } from '../../data/db/tables'
import { testDatabase, testOwner } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import type { PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import { soldText } from '../Quote'
import { QuoteRepository } from './QuoteRepository'
import { QuoteStep } from './QuoteStep'
import { SaleInvoices } from './SaleInvoices'

const db = testDatabase()
const page = { id: 'p', userId: 1 }
/**
 * Answers the document itself instead of a PDF, so that the test can read the fields of the
 * invoice.
 */
const documents = { draw: async (_: string, { document }: { document: object }) => document }
const shop = { loadDocumentHeader: () => ({}) } as ShopIdentity
const quotes = new QuoteRepository(db, shop, documents as unknown as PdfDocuments)
const invoices = new SaleInvoices(db, shop, documents as unknown as PdfDocuments)
const sales = new SaleCalls(db, () => undefined, [new QuoteStep(db)])

test('a quote is sold once, at what it promised, to whom it was written for', async () => {
  // This promotion of 10 % must not touch the prices of the quote: the totals expected below are
  // worked out without it.
  db.insert(PromotionsTable, { name: 'Rentrée', type: 'percentage', value: 10 })
  const productId = new ProductRepository(db).insertProduct({ name: 'Gants', sku: 'G' })
  const gloves = { productId, description: 'Gants', quantity: 1, unitPrice: 900, taxRate: 0 }
  const transport = { ...gloves, productId: null, description: 'Transport', unitPrice: 1000, taxRate: 18 }
  const client = { customerId: null, customerName: 'Clinique', validUntil: null, notes: 'Commande BC-77' }
  // 900 + 900 + 1000, with 180 of tax on the transport and less 100, makes 2880. The gloves stand
  // on two equal lines, which in the cart differ only by their quoteItemId.
  const draft = { ...client, lines: [gloves, gloves, transport], discountAmount: 100 }
  const id = runForPage(page, () => quotes.save(undefined, draft))

  /** As the page fills it. */
  function cartOfQuote(key: string): Cart {
    const { details, articles } = runForPage(page, () => quotes.convert(id, key))
    const line = { sentQuantity: 0, allowDecimals: false, priceTypeId: 1, priceTypeName: 'Détail' }
    const items = details.items.map(({ id, description, quantity, unitPrice, taxRate }, index): CartLine => {
      // The articles are paired with the lines by index. The free line is sold under the article
      // of the house, but keeps its own description as its name in the cart.
      const { id: productId, name } = articles[index]!.product
      expect(name).toBe(description === 'Transport' ? 'Prestation (devis)' : description)
      return { ...line, productId, productName: description, quantity, unitPrice, taxRate, quoteItemId: id }
    })
    return { ...emptyCart(key), items, discountAmount: details.quote.discountAmount }
  }
  // Pays the exact total, so there is neither change nor debt. The sale runs under the key of the
  // cart, the same one under which convert gave its approval of the discount.
  function sell(cart: Cart) {
    const total = cartTotal(cart)
    const shown = { total, insurerShare: 0 }
    const payments = [{ paymentMethodId: 1, amount: total, reference: null }]
    return runForPage(page, () => sales.record(cart, { payments, shown, changeVoucher: 0 }), cart.key).sale
  }
  const status = () => quotes.loadQuote(id)?.quote.status
  const sold = () => soldText(quotes.loadQuote(id)!)

  const before = cartOfQuote('before')
  // The answer takes the quote out of "selling". The cart filled earlier must then be refused,
  // although the quote itself can still be sold.
  runForPage(page, () => quotes.setStatus(id, 'accepted'))
  expect(() => sell(before), 'the customer has walked away').toThrow('a été repris depuis')
  // Converting is allowed while the quote is "selling", so two carts can hold it at once. The
  // first to be paid gets it, and the other is refused below.
  const [emptied, paid] = ['emptied', 'paid'].map(cartOfQuote) as [Cart, Cart]
  expect([cartTotal(paid), status()]).toEqual([2880, 'selling'])
  const sale = sell(paid)
  expect([status(), sold()]).toEqual(['converted', `Ticket ${sale.reference}`])
  expect(() => sell(emptied)).toThrow('a déjà été vendu')
  expect(() => cartOfQuote('again')).toThrow('Ce devis ne peut plus être vendu.')
  expect(await invoices.draw(sale.id)).toMatchObject({ clientName: 'Clinique', total: 2880, notes: 'Commande BC-77' })

  // The approval by PIN is given under the key "undo", and the cancellation has to run under the
  // same one.
  await runForPage(page, () => new PermissionOverrideService(db).authoriseCancellation(testOwner.ownerPin, 'undo'))
  runForPage(page, () => new SaleCancellation(db).cancelSale(sale.id, 'Erreur'), 'undo')
  // With its sale cancelled, the quote no longer names a ticket and can be converted once more.
  expect(sold()).toBeUndefined()
  const again = cartOfQuote('again')
  // One line of gloves stays behind, so the sale comes to 2880 - 900 = 1980 and the text has to
  // name both totals.
  const { reference } = sell({ ...again, items: again.items.slice(1) })
  expect(sold()).toBe(`Ticket ${reference} : ${formatMoney(1980)} au lieu de ${formatMoney(2880)}`)
})

test('the price of a quote was agreed for as many as it names: for more, a manager is asked', () => {
  const products = new ProductRepository(db)
  const productId = products.insertProduct({ name: 'Tensiomètre', sku: 'T' })
  products.setPrice(productId, 1, 1000)
  const quoted = { productId, description: 'Tensiomètre', quantity: 2, unitPrice: 900, taxRate: 0 }
  const client = { customerId: null, customerName: 'Clinique', validUntil: null, notes: '' }
  const id = actingAs(1, () => quotes.save(undefined, { ...client, lines: [quoted], discountAmount: 50 }))
  const cashier = addTestUser(db)
  const { details } = actingAs(cashier, () => quotes.convert(id, 'cart'))
  const askedFor = (quantity: number, user = cashier) => {
    // Only the first line is linked to the quote. The nine other pieces have the same low price
    // but no quoteItemId, and must not change the answer of this step.
    const items = [
      { ...quoted, quantity, quoteItemId: details.items[0]!.id },
      { ...quoted, quantity: 9 },
    ]
    const cart = { ...emptyCart('cart'), items, discountAmount: 50 }
    return actingAs(user, () => new QuoteStep(db).question({ cart } as unknown as SaleInHand))
  }
  // One or two pieces are within what the quote names. User 1 isn't asked even for three, having
  // the right already.
  expect([askedFor(1), askedFor(2), askedFor(3, 1)]).toEqual([undefined, undefined, undefined])
  // The third piece is 100 below the catalogue; with the discount of 50 that makes 150 to approve.
  expect(askedFor(3)).toMatchObject({ right: 'pos.discount', amount: 150 })
})
