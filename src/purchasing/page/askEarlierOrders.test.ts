/*
 * Checks askEarlierOrders against four orders of one supplier, with the dialog replaced by a mock
 * whose answers each test sets. Both questions, for sent orders and for drafts, go through that
 * mock, so its calls show which orders were asked about and in what order. The tests share the
 * orders and the mock.
 */
import { expect, test, vi } from 'vitest'
import type { Reception } from '../Reception'
import type { SupplierOrderWithItems } from '../SupplierOrderWithItems'

/**
 * Seven ordered and two received leave five awaited of each product. The id is also the day in
 * January 2027, so a higher id means a later order.
 */
const order = (id: number, status: string, ...products: number[]) => ({
  order: { id, status, supplierId: 1, reference: `CMD${id}`, createdAt: new Date(2027, 0, id) },
  items: products.map(productId => ({ productId, productName: `P${productId}`, quantity: 7, receivedQuantity: 2 })),
})
/**
 * Newest first, while the questions must come oldest first: the function sorts by id itself.
 */
const orders = [order(4, 'sent', 5, 6), order(3, 'partial', 7, 8), order(2, 'draft', 5), order(1, 'received', 7)]
const showChoiceDialog = vi.fn()
vi.mock('../../ui/showChoiceDialog', () => ({ showChoiceDialog }))
/**
 * Imported only here because the mock's factory reads showChoiceDialog, which must have been
 * initialised by then.
 */
const { askEarlierOrders } = await import('./askEarlierOrders')

test('what comes beside an order may be the rest of an earlier one', async () => {
  const reception = { supplierId: 1, lines: [5, 7].map(productId => ({ productId, quantity: 5 })) } as Reception
  const answers = []
  for (const answer of [true, false, undefined]) {
    showChoiceDialog.mockResolvedValueOnce(answer)
    // Order 4 awaits the five of product 5 itself; the five of product 7 are left over, and order
    // 3 awaits them.
    answers.push(await askEarlierOrders(reception, 4, orders as SupplierOrderWithItems[]))
  }
  expect(answers).toEqual([[3], [], undefined])
  expect(showChoiceDialog.mock.calls[0]).toEqual([
    'Le reste de CMD3 est-il venu aussi ?',
    expect.anything(),
    'Cette commande attend encore : 5 × P7.',
  ])
})

test('a correction asks for what was forgotten, and again for what was said to have come', async () => {
  const lines = [5, 7, 8].map(productId => ({ productId, quantity: 7 }))
  const listed = orders as SupplierOrderWithItems[]
  const ask = (quantity: number, earlierOrders: number[], cameAt = new Date(2027, 0, 4)) => {
    // The reset drops earlier calls, so the count read after each await belongs to that ask alone.
    showChoiceDialog.mockReset().mockResolvedValue(true)
    const entered = { cameAt, goods: [{ productId: 5, quantity }], orderId: 4, earlierOrders }
    return askEarlierOrders({ supplierId: 1, lines } as Reception, 4, listed, entered)
  }
  // Two of the seven had come with this delivery: none is left for another order.
  expect([await ask(2, []), showChoiceDialog.mock.calls.length]).toEqual([[3], 1])
  // Order 1 takes five of the seven of product 7; the two left still raise the question for order
  // 3.
  expect([await ask(2, [1]), showChoiceDialog.mock.calls.length]).toEqual([[1, 3], 2])
  // The third was placed after it.
  expect([await ask(2, [1], new Date(2027, 0, 2)), showChoiceDialog.mock.calls.length]).toEqual([[1], 1])
})

test('the oldest order gets first what several await, be it a draft', async () => {
  showChoiceDialog.mockReset().mockResolvedValue(true)
  const ask = (quantity: number) => {
    const reception = { supplierId: 1, lines: [{ productId: 5, quantity }] } as Reception
    return askEarlierOrders(reception, 3, orders as SupplierOrderWithItems[])
  }
  // The oldest awaits five of them.
  expect([await ask(5), await ask(6)]).toEqual([[2], [2, 4]])
  const titles = showChoiceDialog.mock.calls.map(([title]) => title)
  expect(titles.slice(1)).toEqual([
    'Le brouillon CMD2 était-il déjà commandé ?',
    'Le reste de CMD4 est-il venu aussi ?',
  ])
})
