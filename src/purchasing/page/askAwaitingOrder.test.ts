/*
 * Checks which orders askAwaitingOrder offers for a delivery and what it makes of the answer, with
 * the host and the dialog replaced by mocks. The tests share one orders array and add to it as
 * they go, so later ones see what earlier ones left behind. The dialog's first answer is "hors
 * commande"; the orders follow it.
 */
import { expect, test, vi } from 'vitest'
import type { Reception } from '../Reception'

const order = (id: number, status: string, supplierId = 1) => ({
  order: { id, status, supplierId, reference: `CMD${id}`, createdAt: new Date(), sentAt: null as Date | null },
  items: [{ productId: 5, quantity: 7, receivedQuantity: 0 }],
  receptions: [],
})
/**
 * Supplier 1 has a draft, a sent and a received order; order 4 belongs to supplier 9. A delivery
 * from supplier 1 can therefore match only 1 and 2.
 */
const orders = [order(1, 'draft'), order(2, 'sent'), order(3, 'received'), order(4, 'sent', 9)]
const showChoiceDialog = vi.fn()
vi.mock('../../ui/showChoiceDialog', () => ({ showChoiceDialog }))
vi.mock('../../link/page/host', () => ({
  host: {
    supplierOrders: {
      listOrders: async () => orders,
      loadOrder: async (sought: number) => orders.find(({ order: { id } }) => id === sought),
    },
  },
}))
/**
 * Imported only now because the mock factory reads showChoiceDialog, which must be initialised
 * before the module under test loads it.
 */
const { askAwaitingOrder } = await import('./askAwaitingOrder')

test('goods may have been ordered by telephone, with an order that was left a draft', async () => {
  const reception = { supplierId: 1, lines: [{ productId: 5, quantity: 7 }] } as Reception
  const received = []
  for (const chosen of [0, 1]) {
    // Index 0 is the refusal, hence the + 1: the two rounds pick CMD1, then CMD2.
    showChoiceDialog.mockImplementationOnce(async (_, answers) => answers[chosen + 1].answer)
    received.push((await askAwaitingOrder(reception))?.id)
  }
  expect(showChoiceDialog.mock.calls[0]![1]).toHaveLength(3)
  expect(received).toEqual([1, 2])

  // What else is on the draft was never ordered.
  orders[0]!.items.push({ productId: 6, quantity: 20, receivedQuantity: 0 })
  // The first answer picks the draft again; the false goes to a second question, and the result is
  // null.
  showChoiceDialog.mockImplementationOnce(async (_, answers) => answers[1].answer).mockResolvedValueOnce(false)
  expect(await askAwaitingOrder(reception)).toBe(null)
})

test('the order that a delivery was begun with is asked about once the goods come from somebody else', async () => {
  const known = { id: 4, supplierId: 9, reference: 'CMD4', receptions: 0 }
  const ask = (supplierId: number) => askAwaitingOrder({ supplierId, lines: [{ productId: 5 }] } as Reception, known)
  showChoiceDialog.mockReset()
  expect(await ask(9)).toBe(known)
  expect(showChoiceDialog).not.toHaveBeenCalled()
  // The supplier matches, yet doubt alone brings up the question, with the refusal and CMD4 as its
  // two answers.
  await askAwaitingOrder({ supplierId: 9, lines: [{ productId: 5 }] } as Reception, known, { isInDoubt: true })
  expect(showChoiceDialog.mock.calls[0]![1]).toHaveLength(2)
  showChoiceDialog.mockReset()
  await ask(1)
  const labels = showChoiceDialog.mock.calls[0]![1].map(({ label }: { label: string }) => label)
  expect(labels).toEqual(['Non, hors commande', 'Oui, CMD1', 'Oui, CMD2', 'Oui, CMD4'])
})

test('whoever corrects a delivery is asked about no order that was placed after it', async () => {
  const at = (hours: number) => new Date(2027, 0, 8, hours)
  const placed = (id: number, status: string, createdAt: Date, sentAt: Date | null = null) => {
    const { order: values, ...rest } = order(id, status, 2)
    return { ...rest, order: { ...values, createdAt, sentAt } }
  }
  orders.push(placed(5, 'draft', at(7)), placed(6, 'sent', at(6), at(7)))
  // Both must be left out of a delivery that came at 8: the draft was created at 9, and CMD8,
  // though created at 7, was sent only at 15. For a sent order the time of sending decides.
  orders.push(placed(7, 'draft', at(9)), placed(8, 'sent', at(7), at(15)))
  showChoiceDialog.mockReset()
  await askAwaitingOrder({ supplierId: 2, lines: [{ productId: 5 }] } as Reception, undefined, { cameAt: at(8) })
  const labels = showChoiceDialog.mock.calls[0]![1].map(({ label }: { label: string }) => label)
  expect(labels).toEqual(['Non, hors commande', 'Oui, CMD5', 'Oui, CMD6'])
})
