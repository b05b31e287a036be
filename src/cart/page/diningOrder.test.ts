import { expect, test, vi } from 'vitest'
import type { ActiveDiningOrder } from '../../restaurant/ActiveDiningOrder'
import { type CartLine, emptyCart } from '../Cart'

const [activeOrder, saveOrder, onChanged] = vi.hoisted(() => [vi.fn(), vi.fn(), vi.fn()])
const store = vi.hoisted(() => ({ subscribe: () => undefined }))
vi.mock('../../link/page/host', () => ({
  host: { cart: { activePromotions: async () => [] }, dining: { activeOrder, saveOrder } },
  onChanged,
  useLink: store,
}))
vi.mock('../../auth/page/useAuth', () => ({ useAuth: store }))
vi.mock('./addToCart', () => ({}))
vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => undefined })
vi.stubGlobal('document', { addEventListener: () => undefined })

const { setCart, useCart } = await import('./useCart')
const { saveDiningOrder } = await import('./diningOrder')

const pizzas = (quantity: number) => [{ productId: 1, priceTypeId: 1, quantity, sentQuantity: 0 }] as CartLine[]
const order = (quantity: number) =>
  ({ id: 1, kept: { ...emptyCart('k'), items: pizzas(quantity) } }) as unknown as ActiveDiningOrder
const quantity = () => useCart.getState().items[0]!.quantity

test('a dish that another page adds while the order is being saved comes once', async () => {
  setCart({ ...emptyCart('k'), items: pizzas(1), order: order(1) })
  activeOrder.mockResolvedValue(order(2))
  saveOrder.mockImplementation(async () => {
    await vi.waitFor(() => expect(quantity()).toBe(2))
    return order(2)
  })
  const saving = saveDiningOrder()
  for (const [tell] of onChanged.mock.calls) tell('diningOrders', [1])
  await saving
  expect(quantity()).toBe(2)
})
