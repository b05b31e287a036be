import { beforeEach, expect, test, vi } from 'vitest'
import { testBundle } from '../../catalog/testBundle'
import type { Unit } from '../../data/db/tables'
import type { PrescriptionDraft } from '../../pharmacy/PrescriptionDraft'
import { cartJson } from '../cartJson'

const loadProductBundle = vi.fn()
const activePromotions = vi.fn(async () => [] as unknown[])
const onChanged = vi.hoisted(() => vi.fn())
vi.mock('../../link/page/host', () => ({
  host: { catalogue: { loadProductBundle }, cart: { activePromotions } },
  onChanged,
}))
const stored = new Map<string, string>([['page', 'p']])
vi.stubGlobal('sessionStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
})

const cart = await import('./useCart')
const { useIsPaying } = await import('./useIsPaying')
const { useCart, addProduct, setLineQuantity, removeLine } = cart
const now = () => useCart.getState()
const lines = () => now().items.map(({ productId, notes, quantity }) => [productId, notes, quantity])

beforeEach(() => cart.clearCart())

const sirop = { ...testBundle({ id: 1, name: 'Sirop' }), sellingPrice: 500 }
const savon = testBundle({ id: 2, name: 'Savon' })

test('the same article joins its line, at its price', () => {
  for (const quantity of [0.1, 0.2]) addProduct(sirop, { quantity })
  addProduct(sirop, { notes: 'froid' })
  addProduct({ ...sirop, unit: { symbol: 'L', allowDecimals: true } as Unit }, { unitPrice: 400 })
  expect(lines()).toEqual([
    [1, undefined, 1.3],
    [1, 'froid', 1],
  ])
  expect(now().items[0], 'sold by the litre since').toMatchObject({
    unitPrice: 500,
    unitSymbol: 'L',
    allowDecimals: true,
  })
})

test('what was asked of a line is done to that line, wherever it stands by then', async () => {
  addProduct(savon)
  addProduct(sirop)
  const [first, second] = now().items
  loadProductBundle.mockImplementation(async () => {
    removeLine(first!)
    setLineQuantity(second!, 3)
    return { ...sirop, prices: [{ priceTypeId: 2, price: 450 }] }
  })
  await cart.changeLinePriceType(second!, 2, 'Gros')
  expect(now().items).toMatchObject([{ productId: 1, quantity: 3, unitPrice: 450, priceTypeName: 'Gros' }])
  setLineQuantity(first!, 5)
  expect(now().items).toHaveLength(1)
})

test('the last article takes the patient’s prescription along, and an emptied cart its key', () => {
  addProduct(sirop)
  addProduct(testBundle({ id: 3, name: 'Honoraire de garde', sku: 'GARDE' }))
  cart.setPrescription({ patientName: 'Awa' } as PrescriptionDraft)
  cart.setAllergyOverride('4:x')
  const { key } = now()
  cart.decrementLine(now().items[0]!)
  expect(now()).toMatchObject({ key, prescription: undefined, allergyOverrideKey: undefined })
  cart.clearCart()
  expect(now().key).not.toBe(key)
})

test('what was taken out comes back alone once something else has changed, and never after the payment', () => {
  addProduct(sirop, { quantity: 2 })
  cart.setDiscount({ percent: 10 })
  const before = now()
  const undo = [cart.takeOut(cart.clearCart)]
  expect(now().items).toEqual([])
  expect([undo[0]!(), now()]).toEqual([true, before])

  undo.push(cart.takeOut(() => removeLine(now().items[0]!)))
  addProduct(savon)
  const both = [
    [2, undefined, 1],
    [1, undefined, 2],
  ]
  expect([undo[1]!(), lines()]).toEqual([true, both])
  cart.clearCart()
  expect([undo[1]!(), lines()]).toEqual([false, []])
})

test('a paused sale comes back under its key, and an unreadable one changes nothing', () => {
  addProduct(sirop)
  const text = cartJson(now())
  const { key } = now()
  cart.clearCart()
  expect([cart.restoreFromJson('{"items":3}'), now().items]).toEqual([false, []])
  expect([cart.restoreFromJson(text), now().key, lines()]).toEqual([true, key, [[1, undefined, 1]]])
})

test('a reload loses nothing', async () => {
  addProduct(sirop)
  cart.setAllergyOverride('4:x')
  const before = now()
  vi.resetModules()
  const reloaded = await import('./useCart')
  expect(reloaded.useCart.getState()).toEqual(before)
})

test('a promotion that another page changes counts in the open cart, once nobody is paying for it', async () => {
  const [tellChange] = onChanged.mock.calls[0]!
  const hearOf = async (promotion: string) => {
    activePromotions.mockResolvedValue([promotion])
    tellChange('promotions')
    await new Promise(resolve => setTimeout(resolve))
    return now().promotions
  }
  expect(await hearOf('of the morning')).toEqual(['of the morning'])
  useIsPaying.setState(true, true)
  expect(await hearOf('of the evening')).toEqual(['of the morning'])
  useIsPaying.setState(false, true)
  await vi.waitFor(() => expect(now().promotions).toEqual(['of the evening']))
})
