/*
 * Checks how the cart and the host's version of a dining order are reconciled when saves, news
 * from other pages, lost answers and sign-ins overlap. The cart and order modules are real, while
 * the host, the sign-in and the queue are mocked. One pizza line is enough, because its quantity
 * shows which changes were counted, dropped or counted twice. The module state is shared between
 * tests, so each puts in its own cart first.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { changed } from '../../link/page/queries'
import type { ActiveDiningOrder } from '../../restaurant/ActiveDiningOrder'
import { type CartLine, emptyCart } from '../Cart'

/**
 * Mock factories are lifted above the imports, so the functions they use must be created by
 * vi.hoisted.
 */
const [activeOrder, saveOrder, takeBack] = vi.hoisted(() => [vi.fn(), vi.fn(), vi.fn()])
type SignIn = (now: { user?: { id: number } }, before: object) => void
const auth = vi.hoisted(() => ({ hear: [] as SignIn[] }))
vi.mock('../../link/page/host', () => ({
  host: {
    cart: { activePromotions: async () => [], colleagueOf: async () => undefined },
    dining: { activeOrder, saveOrder },
    sales: { soldAs: async () => undefined },
  },
  startRecording: () => ({ dining: { takeBack } }),
}))
vi.mock('../../link/page/openLink', () => ({ onReturn: () => undefined }))
// Without a user at load, importing diningOrder receives no cart. Its listener is kept so that a
// test can sign somebody in.
vi.mock('../../auth/page/useAuth', () => ({
  useAuth: { subscribe: (hear: SignIn) => auth.hear.push(hear), getState: () => ({}) },
}))
vi.mock('../../auth/page/authorisePermission', () => ({ requirePermission: async () => true }))
vi.mock('../../restaurant/page/printStationTickets', () => ({ followCancellation: async () => undefined }))
vi.mock('../../catalog/page/useCatalogue', () => ({ productOnSale: () => undefined }))
const turn = vi.hoisted(() => ({ before: undefined as (() => void) | undefined }))
// Work starts at once instead of queueing; `before` plays what happens to the cart while it would
// have waited.
vi.mock('./addToCart', () => ({
  async inTurn(work: () => unknown) {
    turn.before?.()
    return work()
  },
}))
vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => undefined })
vi.stubGlobal('document', { addEventListener: () => undefined })

/**
 * Imported only after the stubs, since diningOrder calls document.addEventListener while it loads.
 */
const { setCart, useCart } = await import('./useCart')
const { saveActiveDiningOrder, takeOrder } = await import('./diningOrder')
const { guardSentLineReduction } = await import('../../restaurant/page/guardSentLineReduction')

const pizzas = (quantity: number, sentQuantity = 0) =>
  [{ productId: 1, priceTypeId: 1, quantity, sentQuantity }] as CartLine[]
const order = (quantity: number) =>
  ({ id: 1, userId: 1, kept: { ...emptyCart('k'), items: pizzas(quantity) } }) as unknown as ActiveDiningOrder
const quantity = () => useCart.getState().items[0]!.quantity

test('a dish that another page adds while the order is being saved comes once', async () => {
  setCart({ ...emptyCart('k'), items: pizzas(1), order: order(1) })
  activeOrder.mockResolvedValue(order(2))
  saveOrder.mockImplementation(async () => {
    changed([['diningOrders', [1]]])
    // The save is held open until followOrder has merged the 2 into the cart. The answer then says
    // 2 again, and counting it from the old base of 1 would give 3.
    await vi.waitFor(() => expect(quantity()).toBe(2))
    return order(2)
  })
  await saveActiveDiningOrder()
  expect(quantity()).toBe(2)
})

test('a dish taken out while it is being saved stays out, whatever the page has heard of the order before', async () => {
  setCart({ ...emptyCart('k'), items: pizzas(1), order: order(1) })
  let answer = (_: ActiveDiningOrder) => {}
  // Keeps followOrder waiting, so that its answer arrives in the middle of the save.
  activeOrder.mockReturnValueOnce(new Promise<ActiveDiningOrder>(resolve => (answer = resolve)))
  changed([['diningOrders', [1]]])
  useCart.setState({ items: pizzas(2) })
  saveOrder.mockImplementationOnce(async () => {
    // The save went out with 2 and the cart is back at 1. The answer of 2 is merged against the 2
    // that was sent, so the removal still counts: 2 - 1 = 1.
    useCart.setState({ items: pizzas(1) })
    answer(order(1))
    await new Promise(resolve => setTimeout(resolve))
    return order(2)
  })
  await saveActiveDiningOrder()
  expect(quantity()).toBe(1)
})

test('a dish taken out after the answer to its saving was lost stays out', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  setCart({ ...emptyCart('k'), items: pizzas(2), order: order(1) })
  saveOrder.mockRejectedValueOnce(new Error('lost'))
  await expect(saveActiveDiningOrder()).rejects.toThrow('lost')
  // The cart now equals the kept order again, so only the unanswered save tells followOrder not to
  // take over the host's 2.
  useCart.setState({ items: pizzas(1) })
  activeOrder.mockResolvedValue(order(2))
  saveOrder.mockReset().mockResolvedValue(order(1))
  changed([['diningOrders', [1]]])
  // Runs out the 800 ms rest that saveSoon waits before it saves.
  await vi.runAllTimersAsync()
  expect(saveOrder.mock.lastCall?.[0].items).toEqual(pizzas(1))
})

test('a dish that another page adds while one is taken back stays', async () => {
  const items = pizzas(5, 3)
  setCart({ ...emptyCart('k'), items, order: order(5) })
  // Two of the kitchen's three go, and both that it doesn't have yet. The other page's makes 5 - 2 + 1.
  takeBack.mockResolvedValue(order(4))
  await guardSentLineReduction(items[0]!, 1, () => undefined)
  // The one left here and the other page's one: the host's 4 less the 2 that were never sent.
  expect(quantity()).toBe(2)
})

test('a dish that is being saved when another one has been taken back counts once', async () => {
  setCart({ ...emptyCart('k'), items: pizzas(4), order: order(3) })
  saveOrder.mockImplementationOnce(async () => {
    // Taking the order at 2 turns the cart's 4 into 3, as one pizza is still unsaved. The save
    // then answers 3 with that one included, so it mustn't be added again.
    takeOrder(order(2))
    return order(3)
  })
  await saveActiveDiningOrder()
  expect(quantity()).toBe(3)
})

test('a dish taken down while another page cashes the order is still to be paid', async () => {
  setCart({ ...emptyCart('k'), items: pizzas(3, 2), order: order(2) })
  activeOrder.mockResolvedValue(null)
  changed([['diningOrders', [1]]])
  await vi.waitFor(() => expect(useCart.getState().order).toBeUndefined())
  // The closed order covered 2 of the 3. The remaining one goes into a new cart with nothing
  // marked as sent.
  expect(useCart.getState().items).toEqual(pizzas(1))
})

test('an order is left in the cart for whoever served it, not for a colleague', async () => {
  setCart({ ...emptyCart('k'), items: pizzas(2), order: order(1) })
  activeOrder.mockResolvedValue(order(1))
  saveOrder.mockResolvedValue(order(2))
  const signIn = async (id: number) => {
    for (const hear of auth.hear) hear({ user: { id } }, {})
    // Lets the mocked host calls and the promises behind them settle before the cart is read.
    await new Promise(resolve => setTimeout(resolve))
    return useCart.getState().order?.id
  }
  // User 1 served the order and keeps it; for user 2 it is saved with its unsaved pizza, then
  // cleared from the cart.
  expect([await signIn(1), await signIn(2)]).toEqual([1, undefined])
  expect(saveOrder.mock.lastCall?.[0].items).toEqual(pizzas(2))
  // They were opening a table while the page still looked whose order it has.
  turn.before = () => setCart({ ...emptyCart('k'), items: pizzas(1), order: order(1) })
  // The cart was empty at sign-in, so ownership has to be looked up again once the turn comes.
  expect(await signIn(1)).toBe(1)
})
