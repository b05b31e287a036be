/*
 * Drives the sale's operations on the real store, while the host, the catalogue lookup and the
 * session storage are replaced by small fakes. A test puts articles in through addProduct, acts on
 * the lines or the customer, then reads the state afresh through now(), since each change replaces
 * the state object. The store is shared by the tests, so a new sale is begun before each. Three
 * things are followed throughout: what ends with a sale or a line, what stays with which person,
 * and what survives a pause or a reload.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { testBundle } from '../../catalog/testBundle'
import type { Unit } from '../../data/db/tables'
import { changed } from '../../link/page/queries'
import type { PrescriptionDraft } from '../../pharmacy/PrescriptionDraft'
import type { ActiveDiningOrder } from '../../restaurant/ActiveDiningOrder'
import { emptyCart, manualDiscount, patientOf } from '../Cart'
import { cartJson } from '../cartJson'

const loadProductBundle = vi.fn()
const activePromotions = vi.fn(async () => [] as unknown[])
const holdSale = vi.fn(async () => 1)
/**
 * Only id 1 answers with the code of the record that stands for nobody; the other ids used here
 * stay customers.
 */
const find = async (id: number) => ({ code: id === 1 ? 'CLI0000' : 'CLI0007' })
vi.mock('../../link/page/host', () => ({
  host: { catalogue: { loadProductBundle }, cart: { activePromotions, holdSale }, customers: { find } },
}))
/**
 * The one product that productOnSale finds, so only its lines can count as taking a prescription.
 */
const codeine = testBundle({ id: 4, name: 'Codéine' }, { prescriptionList: 'list1' })
vi.mock('../../catalog/page/useCatalogue', () => ({
  productOnSale: (id: number) => (id === codeine.product.id ? codeine : undefined),
}))
/**
 * It outlives vi.resetModules(), so a module imported again finds what the former one wrote.
 */
const stored = new Map<string, string>([['page', 'p']])
vi.stubGlobal('sessionStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
})

/**
 * Imported only now because the store reads the storage and asks for promotions while its module
 * loads: the mocks and the stubbed global must exist by then.
 */
const cart = await import('./useCart')
const { useIsPaying } = await import('./useIsPaying')
const { useCart, addProduct, setLineQuantity, removeLine } = cart
const now = () => useCart.getState()
const lines = () => now().items.map(({ productId, notes, quantity }) => [productId, notes, quantity])

// Gives a new key and an empty sale, but promotions already loaded carry over into the next test.
beforeEach(() => cart.clearCart())

const sirop = { ...testBundle({ id: 1, name: 'Sirop' }), sellingPrice: 500 }
const savon = testBundle({ id: 2, name: 'Savon' })

test('the same article joins its line, at its price', () => {
  // In floating point 0.1 + 0.2 is 0.30000000000000004; rounding to three decimals gives 0.3, and
  // the last sirop makes it 1.3. The note "froid" opens a line of its own. The 400 is ignored
  // because a known line keeps its price, while its unit is renewed.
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

test('what a renewal has put in is scanned once without another being added, whatever was changed by hand before', () => {
  addProduct(codeine, { quantity: 2, unscanned: 2 })
  const scanned = () => cart.isPutIn(codeine, {})
  expect(scanned()).toBe(true)
  // One scan has left 1 unscanned of 2. Raising the quantity from 2 to 3 raises that to 2, so two
  // more scans are absorbed and the third isn't. Once the count is 0, a higher quantity leaves it
  // at 0.
  cart.incrementLine(now().items[0]!)
  expect([scanned(), scanned(), scanned(), lines()]).toEqual([true, true, false, [[4, undefined, 3]]])
  setLineQuantity(now().items[0]!, 4)
  expect([scanned(), cart.isPutIn(savon, {})]).toEqual([false, false])
})

test('what was asked of a line is done to that line, wherever it stands by then', async () => {
  addProduct(savon)
  addProduct(sirop)
  const [first, second] = now().items
  // Changes the cart while the product is still being read. By then the second line is another
  // object at another index, so it has to be found again by its article, and its new quantity of 3
  // must survive the price change.
  loadProductBundle.mockImplementation(async () => {
    removeLine(first!)
    setLineQuantity(second!, 3)
    return { ...sirop, prices: [{ priceTypeId: 2, price: 450 }] }
  })
  await cart.changeLinePriceType(second!, 2, 'Gros')
  expect(now().items).toMatchObject([{ productId: 1, quantity: 3, unitPrice: 450, priceTypeName: 'Gros' }])
  // A line that has gone isn't put back by a late change to it.
  setLineQuantity(first!, 5)
  expect(now().items).toHaveLength(1)
})

const garde = testBundle({ id: 3, name: 'Honoraire de garde', sku: 'GARDE' })

test('with its last article a sale ends, and nothing of it goes to the next customer', () => {
  cart.setCustomer({ id: 7, name: 'Awa' })
  addProduct(sirop)
  addProduct(garde)
  cart.setDiscount({ percent: 10 })
  cart.setNotes('livrer')
  const before = now()
  // Without the sirop only the duty fee is left, which doesn't keep a sale open: customer,
  // discount and notes go too. The way back restores the whole former state, its key included.
  const undo = cart.takeOut(() => cart.decrementLine(now().items[0]!))
  expect(now()).toEqual({ ...emptyCart(now().key), promotions: now().promotions })
  expect(now().key).not.toBe(before.key)
  expect([undo(), now()]).toEqual([true, before])

  const undoLate = cart.takeOut(cart.clearCart)
  // The key is still that of the emptied cart, but an article in it means that somebody else's
  // sale has begun, so the way back is refused.
  addProduct(savon)
  expect([undoLate(), lines()]).toEqual([false, [[2, undefined, 1]]])
})

test('the order of a table stays open without a dish', () => {
  const order = { id: 1 } as ActiveDiningOrder
  cart.setCart({ ...emptyCart('table'), order })
  addProduct(sirop)
  // With an order set, changeItems skips the clearing that an empty cart would otherwise bring.
  removeLine(now().items[0]!)
  expect(now()).toMatchObject({ key: 'table', items: [], order })
})

test('an article that was taken out comes back alone once something else has changed, and never after the payment', () => {
  addProduct(sirop, { quantity: 2 })
  addProduct(savon)
  const undo = cart.takeOut(() => removeLine(now().items[0]!))
  // The state now differs from the one just after the removal, so undoing can't restore the old
  // snapshot without losing this savon. Only the sirop is added again, at the end of the list.
  addProduct(savon)
  const both = [
    [2, undefined, 2],
    [1, undefined, 2],
  ]
  expect([undo(), lines()]).toEqual([true, both])
  // Clearing gives another key, and that alone makes the way back refuse.
  cart.clearCart()
  expect([undo(), lines()]).toEqual([false, []])
})

test('a prescription goes with the last medicine that takes one', () => {
  for (const bundle of [sirop, codeine]) addProduct(bundle)
  addProduct(codeine, { notes: 'goutte' })
  cart.setPrescription({ patientName: 'Awa' } as PrescriptionDraft)
  // The later line goes first: a codeine line remains, so the prescription stays. Removing the
  // other one leaves only sirop, which takes none.
  removeLine(now().items[2]!)
  expect(now().prescription).toBeDefined()
  removeLine(now().items[1]!)
  expect([lines().length, now().prescription]).toEqual([1, undefined])
})

test('the discount of a quote goes with its lines', () => {
  addProduct(sirop, { quoteItemId: 1, quantity: 2 })
  addProduct(savon)
  cart.setDiscount({ amount: 400 })
  cart.setNotes('Devis DEV-1')
  // The subtotal on which the 400 was given is kept with it; with one of the two sirops gone, only
  // 200 counts. The discount and the note go when the last quoted line does, though the savon
  // stays.
  cart.decrementLine(now().items[0]!)
  expect(manualDiscount(now())).toBe(200)
  removeLine(now().items[0]!)
  expect(now()).toMatchObject({ discountAmount: 0, notes: undefined, items: [{ productId: 2 }] })
})

test('a wrong customer touched in between takes nothing from the right one', () => {
  const [awa, issa] = [
    { id: 7, name: 'Awa' },
    { id: 8, name: 'Issa' },
  ]
  const coverage = { vouchers: new Map([[1, 'B12']]), excluded: new Set([2]) }
  const patient = () => now().prescription?.patientName
  addProduct(sirop)
  cart.setCustomer(awa)
  cart.setCoverage(coverage)
  cart.setPrescription({ patientName: 'Awa', isForCustomer: true } as PrescriptionDraft)
  cart.setCustomer(issa)
  expect([now().coverage, patient()]).toEqual([undefined, 'Issa'])
  // Awa's insurance is set aside under her id at this point, so the text must carry it for her to
  // find it again after the restore.
  const text = cartJson(now())
  cart.clearCart()
  cart.restoreFromJson(text)
  cart.setCustomer()
  expect(patient()).toBe('')
  cart.setCustomer(awa)
  expect([now().coverage, patient()]).toEqual([coverage, 'Awa'])

  // Choosing Awa again took her entry out of the set-aside insurances, so what is withdrawn here
  // can't come back. The next prescription isn't marked as the customer's, so its typed name stays
  // whoever is chosen.
  cart.setCoverage()
  cart.setPrescription({ patientName: 'Bébé Awa' } as PrescriptionDraft)
  for (const customer of [issa, awa]) cart.setCustomer(customer)
  expect([now().coverage, patient()]).toEqual([undefined, 'Bébé Awa'])
})

test('whoever only pays is neither treated nor insured', () => {
  const [awa, issa, fanta] = ['Awa', 'Issa', 'Fanta'].map((name, index) => ({ id: index + 7, name }))
  const coverage = { vouchers: new Map([[1, 'B12']]), excluded: new Set<number>() }
  const sale = () => {
    const { customerId, coverage, prescription, dispensingAuthorization } = now()
    return [customerId, patientOf(now()).id, coverage, prescription?.patientName, dispensingAuthorization]
  }
  addProduct(codeine)
  cart.setCustomer(awa)
  cart.setCoverage(coverage)
  cart.setPrescription({ patientName: 'Awa', isForCustomer: true } as PrescriptionDraft)
  cart.setDispensingAuthorization('codeine')
  for (const payer of [issa, undefined, fanta]) {
    // A payer replaces only the customer's id and name; even with no payer at all, the patient
    // remains Awa.
    cart.setPayer(payer, awa!)
    expect(sale()).toEqual([payer?.id, awa!.id, coverage, 'Awa', 'codeine'])
  }
  // The authorisation doesn't come back with a paused sale and has to be given again.
  cart.restoreFromJson(cartJson(now()))
  expect(sale(), 'paused').toEqual([fanta!.id, awa!.id, coverage, 'Awa', undefined])
  cart.setDispensingAuthorization('codeine')
  cart.setCustomer(awa)
  expect(sale(), 'she pays after all').toEqual([awa!.id, awa!.id, coverage, 'Awa', 'codeine'])
  cart.setPayer(issa, awa!)
  // Unlike setPayer, this makes Issa the patient: the name on the prescription changes, which
  // drops the authorisation. Going back to Awa returns her insurance, but not the authorisation.
  cart.setCustomer(issa)
  expect(sale(), 'it was his').toEqual([issa!.id, issa!.id, undefined, 'Issa', undefined])
  cart.setCustomer(awa)
  expect(sale()).toEqual([awa!.id, awa!.id, coverage, 'Awa', undefined])
  cart.setDispensingAuthorization('codeine')
  cart.setPayer(issa, awa!)
  cart.insureByPayer(coverage)
  expect(sale(), 'by his insurance').toEqual([issa!.id, issa!.id, coverage, 'Awa', 'codeine'])
})

test('a paused sale comes back under its key, and an unreadable one changes nothing', () => {
  addProduct(sirop)
  const text = cartJson(now())
  const { key } = now()
  cart.clearCart()
  // Valid JSON that isn't a cart is refused before anything is replaced.
  expect([cart.restoreFromJson('{"items":3}'), now().items]).toEqual([false, []])
  expect([cart.restoreFromJson(text), now().key, lines()]).toEqual([true, key, [[1, undefined, 1]]])
})

test('a reload loses nothing', async () => {
  addProduct(sirop)
  cart.setAllergyOverride('4:x')
  const before = now()
  const reloadedCart = async () => {
    // Forgetting the modules makes the next import build a second store from the storage alone,
    // while now() goes on reading the first.
    vi.resetModules()
    return (await import('./useCart')).useCart.getState()
  }
  expect(await reloadedCart()).toEqual(before)

  let answer = () => {}
  // Keeps the host's answer open. The page's cart is emptied at once, so the note belongs to the
  // next sale, yet a reload still finds the paused one. After the answer, the storage holds the
  // next sale.
  holdSale.mockReturnValueOnce(new Promise(resolve => (answer = () => resolve(1))))
  const pausing = cart.pauseCart()
  cart.setNotes('next customer')
  expect([lines(), await reloadedCart()]).toEqual([[], before])
  answer()
  await pausing
  expect(await reloadedCart()).toEqual(now())
})

test('the record that stands for nobody is no customer', async () => {
  cart.setCustomer({ id: 1, name: 'Client Comptoir' })
  // The customer is set first and taken out once the host's answer is in, hence the wait.
  await vi.waitFor(() => expect(now()).toMatchObject({ customerId: undefined, customerName: undefined }))
})

test('a promotion that another page changes counts in the open cart, once nobody is paying for it', async () => {
  const hearOf = async (promotion: string) => {
    activePromotions.mockResolvedValue([promotion])
    changed([['promotions', undefined]])
    // Lets the promises already under way settle, so a reload of promotions that shouldn't happen
    // during payment would show too.
    await new Promise(resolve => setTimeout(resolve))
    return now().promotions
  }
  expect(await hearOf('of the morning')).toEqual(['of the morning'])
  useIsPaying.setState(true, true)
  expect(await hearOf('of the evening')).toEqual(['of the morning'])
  // The end of the payment itself triggers the reading that was skipped; no further change is
  // announced.
  useIsPaying.setState(false, true)
  await vi.waitFor(() => expect(now().promotions).toEqual(['of the evening']))
})
