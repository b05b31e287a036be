/*
 * Runs sales through SaleCalls on a test database with the two till steps installed, and checks
 * which cash session each one is booked to. The checks share one database and build on one
 * another, so their order matters: the first session has to be closed before the late sale is
 * tried.
 */
import { expect, test } from 'vitest'
import { emptyCart } from '../../cart/Cart'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import { testDatabase } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import { CashRegisterRepository } from './CashRegisterRepository'
import { refuseClosedSession, updateSessionTotals } from './sessionSteps'

// Each sale costs 1000 and is paid with 1500, without a change voucher, so 500 goes back and the
// drawer keeps 1000: totalCash equals totalSales. User 1 is refused in the session opened by user
// 2, and in their own once it is closed. Without a session id the sale is still recorded, with a
// null register.
test('a sale counts in the open session of its seller, in no closed one, or in none', () => {
  const db = testDatabase()
  const registers = new CashRegisterRepository(db)
  const sales = new SaleCalls(db, () => undefined, [refuseClosedSession(registers), updateSessionTotals(registers)])
  const productId = new ProductRepository(db).insertProduct({ name: 'Sirop', sku: 'S' })
  const sell = (key: string, sessionId?: number) => {
    const line = { productId, productName: 'Sirop', quantity: 1, sentQuantity: 0, allowDecimals: false }
    const price = { unitPrice: 1000, taxRate: 0, priceTypeId: 1, priceTypeName: 'Détail' }
    const payments = [{ paymentMethodId: 1, amount: 1500, reference: null }]
    const tender = { payments, shown: { total: 1000, insurerShare: 0 }, changeVoucher: 0, sessionId }
    const cart = { ...emptyCart(key), items: [{ ...line, ...price }] }
    return runForPage({ id: 'p', userId: 1 }, () => db.transaction(() => sales.record(cart, tender)), key).sale
  }

  const { id } = registers.openRegister(1, 0)
  expect(sell('first', id).cashRegisterId).toBe(id)
  expect(registers.findRegister(id)).toMatchObject({ totalSales: 1000, totalCash: 1000, transactionsCount: 1 })
  expect(() => sell('of a colleague', registers.openRegister(2, 0).id)).toThrow('Aucune caisse ouverte')
  registers.closeRegister(registers.buildSessionReport(id), 1000, null)
  expect(() => sell('late', id)).toThrow('Aucune caisse ouverte')
  expect(sell('late').cashRegisterId).toBeNull()
})
