/*
 * Runs the cart's host calls and its step of the checkout against a test database that is made
 * anew for each test. Who is asking decides most outcomes, so calls are wrapped in actingAs,
 * either as a cashier added for the test or as user 1, who may give discounts without being asked.
 * The key of a cart links the rest: pausing, approvals, who began it and whether it has been sold
 * all go by it.
 */
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { giveApproval } from '../../auth/host/approvals'
import { readRightsFrom } from '../../auth/host/demandRight'
import { userNames } from '../../auth/host/userNames'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { SaleInHand } from '../../checkout/SaleStep'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { testDatabase } from '../../data/db/testDatabase'
import { answerOnce } from '../../link/host/recordedCalls'
import { StockRepository } from '../../stock/host/StockRepository'
import { type Cart, type CartLine, emptyCart } from '../Cart'
import { CartCalls } from './CartCalls'
import { CartStep } from './CartStep'

let db: AppDatabase
let calls: CartCalls
let cashier: number

// Rights have to be read from the same new database as the calls use, so this is set again before
// each test.
beforeEach(() => {
  db = testDatabase()
  readRightsFrom(db)
  calls = new CartCalls(db)
  cashier = addTestUser(db)
})

/**
 * Two pieces at 500 make the subtotal of 1000 on which the discounts below are reckoned.
 */
const line = (values: Partial<CartLine> = {}): CartLine => ({
  productId: 99,
  productName: 'Savon',
  quantity: 2,
  sentQuantity: 0,
  allowDecimals: false,
  unitPrice: 500,
  taxRate: 0,
  priceTypeId: 1,
  priceTypeName: 'Détail',
  ...values,
})
const cart = (key: string, values: Partial<Cart> = {}): Cart => ({ ...emptyCart(key), items: [line()], ...values })

test('a paused sale is there once, for whoever paused it, until it is taken up or sold', () => {
  actingAs(cashier, () => {
    // An empty cart isn't kept: the list below has two entries, not three.
    calls.holdSale(emptyCart('empty'))
    calls.holdSale(cart('a'))
    calls.holdSale(cart('b', { customerId: 4, customerName: 'Awa' }))
    // The same key replaces what was paused under it, here with the longer name.
    calls.holdSale(cart('b', { customerId: 4, customerName: 'Awa Koné' }))
    expect(calls.listHeldSales()).toMatchObject([{ customerName: 'Awa Koné', subtotal: 1000 }, { customerName: null }])
  })
  // The sale paused last comes first.
  const [b, a] = actingAs(cashier, () => calls.listHeldSales())
  // Another user neither sees the sale nor can delete it, and gets false instead of an error.
  actingAs(1, () => expect([calls.listHeldSales(), calls.deleteHeldSale(a!.id)]).toEqual([[], false]))
  actingAs(cashier, () => {
    expect([calls.deleteHeldSale(a!.id), calls.deleteHeldSale(a!.id)]).toEqual([true, false])
    // Recording the sale removes what was paused under its key. The name checked next was read
    // before that.
    new CartStep(db).record({ cart: cart('b') } as SaleInHand)
    expect([b!.customerName, calls.listHeldSales()]).toEqual(['Awa Koné', []])
  })
})

test('an article that only boxes can supply is refused once they are used up', () => {
  const products = new ProductRepository(db)
  const parentId = products.insertProduct({ name: 'Doliprane', sku: 'D' })
  // Stock is set for the box alone. One box of 8 tablets covers a quantity of 8, and the ninth is
  // short.
  new StockRepository(db).setStockTo(parentId, 1, 1)
  const unit = new PackService(db).createSaleUnit({ parentId, label: 'Comprimé', factor: 8, price: 50, barcode: '' })
  const issues = (quantity: number) => calls.stockIssues(unit, new Map([[unit, quantity]]))
  expect(issues(8)).toEqual({ expired: [], shortages: [] })
  expect(issues(9).shortages).toEqual([expect.stringContaining('il en reste 8 à vendre')])
})

test('discounts and other prices than the usual one take a right, or a manager', () => {
  const products = new ProductRepository(db)
  const onlyWholesale = products.insertProduct({ name: 'Carton', sku: 'C' })
  // This product has a price of type 3 and no usual one, so selling it at that price needs no
  // approval, unlike the soap below.
  products.setPrice(onlyWholesale, 3, 400)
  const asked = (values: Partial<Cart>) =>
    actingAs(cashier, () => new CartStep(db).question({ cart: cart('k', values) } as SaleInHand))
  const wholesale = { priceTypeId: 3, priceTypeName: 'Gros' }

  expect(asked({})).toBeUndefined()
  expect(asked({ items: [line({ productId: onlyWholesale, ...wholesale })] })).toBeUndefined()
  expect(asked({ discountPercent: 5 })).toMatchObject({ right: 'pos.discount' })
  expect(asked({ items: [line(wholesale)] })).toMatchObject({
    right: 'pos.price_type',
    action: 'Tarif « Gros » pour Savon',
  })
  // The approval holds for this key up to 50: 5 % of 1000 is just that, 6 % would be 60.
  giveApproval(db, cashier, 'pos.discount', 1, { key: 'k', amount: 50 })
  expect(asked({ discountPercent: 5 })).toBeUndefined()
  expect(asked({ discountPercent: 6 })).toMatchObject({ right: 'pos.discount' })
  giveApproval(db, cashier, 'pos.discount', 1, { key: 'k' })
  expect(asked({ discountPercent: 5 })).toBeUndefined()
  giveApproval(db, cashier, 'pos.discount', 1, { key: 'asked' })
  // Uses up the approval given under 'asked' and puts one for cart 'k' in its place, up to 50. A
  // second call finds nothing left to use and throws.
  const approve = () => actingAs(cashier, () => calls.approveDiscount('asked', { key: 'k', amount: 50 }))
  approve()
  expect(approve, 'once').toThrow('Il faut le droit')
  expect(asked({ discountPercent: 5 })).toBeUndefined()
  // Three pieces come to 1500, of which 5 % is 75: more than the 50 approved, so the question
  // comes back with the new amount.
  expect(asked({ discountPercent: 5, items: [line({ quantity: 3 })] }), 'the cart has grown since').toMatchObject({
    amount: 75,
  })
  expect(
    actingAs(1, () => new CartStep(db).question({ cart: cart('x', { discountAmount: 5 }) } as SaleInHand)),
  ).toBeUndefined()
})

test('a cart is kept for whoever began it, whoever has it paused, unless it has been sold', () => {
  const colleagueOf = (userId: number, key: string) => actingAs(userId, () => calls.colleagueOf(key))
  // The first to ask about a key becomes its owner, and asking again changes nothing for them.
  // Another user is then told the owner's name.
  expect([colleagueOf(cashier, 'a'), colleagueOf(cashier, 'a')]).toEqual([undefined, undefined])
  expect(colleagueOf(1, 'a')).toBe(userNames(db).get(cashier))
  // User 1 pauses the cart, yet it goes to the list of the cashier who began it.
  actingAs(1, () => expect([calls.holdSale(cart('a')), calls.listHeldSales()]).toEqual([1, []]))
  actingAs(cashier, () => expect(calls.listHeldSales()).toHaveLength(1))

  // Leaves an answer to sales.record under this key, by which holdSale can tell that the sale is
  // done; it then gives null and keeps nothing.
  answerOnce(db, { key: 'sold' }, 'sales.record', () => ({}))
  expect(actingAs(1, () => calls.holdSale(cart('sold')))).toBeNull()
})
