/*
 * Tests takeOutWithUndo against the real cart and toast queue, with the host, the catalogue and
 * the session storage replaced. The first test follows the undo of an emptied cart, the second the
 * offer to keep the customer for the next article.
 */
import { expect, test, vi } from 'vitest'
import { testBundle } from '../../catalog/testBundle'
import type { PrescriptionDraft } from '../../pharmacy/PrescriptionDraft'

const paidFor = async () => 500
const holdSale = vi.fn()
vi.mock('../../link/page/host', () => ({
  host: {
    cart: { activePromotions: async () => [], holdSale },
    customers: { find: async () => undefined },
    monnaie: { paidFor },
  },
}))
/**
 * Shared by all products, as productOnSale ignores what it is asked for. Changing its dci
 * therefore changes both the article taken out and the one added next.
 */
const medicine = { prescriptionList: 'list1', dci: '' }
vi.mock('../../catalog/page/useCatalogue', () => ({ productOnSale: () => ({ pharmacy: { medicine } }) }))
vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => undefined })

/**
 * Loaded only now because the host's mock reads paidFor and holdSale when it is first imported.
 * Static imports would run before those constants are set.
 */
const { addProduct, clearCart, setCustomer, setPrescription, useCart } = await import('../../cart/page/useCart')
const { toastQueue } = await import('../../ui/showToast')
const { takeOutWithUndo } = await import('./takeOutWithUndo')

test('an emptied cart is kept with what was paid for it, and comes back until the next one has an article', async () => {
  const empty = () => takeOutWithUndo(clearCart, 'Panier vidé', '1 article retiré')
  const toast = () => toastQueue.getState().at(-1)
  addProduct(testBundle({ name: 'Sirop' }))
  const sold = useCart.getState()
  empty()
  // The amount paid is fetched asynchronously, so the detail appears some time after the toast
  // does.
  await vi.waitFor(() => expect(toast()?.detail).toMatch(/Déjà payé .* 500/))
  expect(holdSale).toHaveBeenCalledWith(sold)
  toast()?.action?.()
  expect(useCart.getState()).toEqual(sold)

  // Emptied again to check the other ending: a new article in the cart withdraws the offer to
  // undo.
  empty()
  expect(toast()?.actionLabel).toBe('Annuler')
  addProduct(testBundle({ name: 'Savon' }))
  expect(toast()?.actionLabel).toBeUndefined()
})

test.each([
  ['perhaps', '', 1, true, 'Toujours pour Awa ?'],
  ['surely, as it is the same medicine', 'Lévothyroxine', 1, true, 'Toujours pour Awa'],
  ['perhaps, when the whole cart was emptied', 'Lévothyroxine', 1, false, 'Toujours pour Awa ?'],
  ['but not renewed, when it had been added beside', 'Lévothyroxine', undefined, true, 'Toujours pour Awa ?'],
])('an article in place of a wrong one is still for the same customer, %s', (_, dci, unscanned, isLine, message) => {
  medicine.dci = dci
  clearCart()
  setCustomer({ id: 7, name: 'Awa' })
  addProduct(testBundle({ name: 'Sirop' }), { unscanned })
  const renewal = { patientName: 'Awa', exempted: false, parentId: 3 } as PrescriptionDraft
  setPrescription(renewal)
  takeOutWithUndo(clearCart, 'Article retiré', 'Sirop', isLine)
  addProduct(testBundle({ name: 'Savon' }))
  const toast = toastQueue.getState().at(-1)
  // The question mark carries the rule: a message that asks leaves the customer unset until the
  // action is pressed, one that states has already set customer 7.
  expect([toast?.message, useCart.getState().customerId]).toEqual([message, message.endsWith('?') ? undefined : 7])
  toast?.action?.()
  expect(useCart.getState()).toMatchObject({ customerId: 7, customerName: 'Awa', items: [{}] })
  // The renewal returns only in the cases with unscanned set to 1; with undefined the expected
  // prescription is undefined too.
  expect(useCart.getState().prescription).toBe(unscanned && renewal)
})
