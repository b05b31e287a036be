/*
 * Checks who becomes the customer and who merely the payer after somebody is picked, depending on
 * the payment, the patient already known and the answer to whose sale it is. Everything around
 * openCustomerPicker that asks or stores is mocked, so a case is read from the arguments that
 * reach setCustomer and setPayer.
 */
import { expect, test, vi } from 'vitest'

const [kadi, yao, awa] = ['Kadi', 'Yao', 'Awa'].map((name, index) => ({ id: index + 7, name }))
const [pickCustomer, showChoiceDialog, setPrescription] = [vi.fn(), vi.fn(), vi.fn()]
const [setCustomer, setPayer, cart, isPaying] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()]
vi.mock('../../customers/page/CustomerPickerSheet', () => ({ pickCustomer }))
// Only Kadi can be found by name, so a prescription for Bébé yields a patient without an id.
vi.mock('../../customers/page/customerNamed', () => ({
  customerNamed: async (name: string) => [kadi].find(known => known?.name === name),
}))
vi.mock('../../ui/showChoiceDialog', () => ({ showChoiceDialog }))
vi.mock('./useCart', () => ({ setCustomer, setPayer, setPrescription, useCart: { getState: cart } }))
vi.mock('./useIsPaying', () => ({ useIsPaying: { getState: isPaying } }))
/**
 * Imported last, because the mock factories run at this point and need the constants above.
 */
const { openCustomerPicker } = await import('./openCustomerPicker')

const forKadi = { customerId: kadi!.id, customerName: 'Kadi' }
const bebe = { id: undefined, name: 'Bébé' }
const paidByYao = { customerId: yao!.id, customerName: 'Yao', patient: kadi }

// Columns: whether paying, the cart, who is picked (null for nobody), the answer to whose sale it
// is (true for the one picked, undefined when left open), then the arguments expected by
// setCustomer and setPayer.
test.each([
  ['before the payment the sale is for whoever is chosen', false, forKadi, yao, undefined, [yao], []],
  ['at the payment they may only pay', true, forKadi, yao, false, [], [yao, kadi]],
  ['or be the right customer at last', true, forKadi, yao, true, [yao], []],
  ['an unanswered question changes nothing', true, forKadi, yao, undefined, [], []],
  ['nobody is left to owe it', true, forKadi, null, false, [], [undefined, kadi]],
  ['the patient pays after all', true, paidByYao, kadi, undefined, [kadi], []],
  ['back in the cart, who pays is chosen once more', false, paidByYao, yao, false, [], [yao, kadi]],
  ['or is another', false, paidByYao, awa, false, [], [awa, kadi]],
  ['a sale for nobody yet', true, {}, yao, undefined, [yao], []],
  ['for whom a prescription names', true, { prescription: { patientName: 'Bébé' } }, yao, false, [], [yao, bebe]],
  ['and who has a record', true, { prescription: { patientName: 'Kadi' } }, yao, false, [], [yao, kadi]],
  ['who has a record after all', true, { prescription: { patientName: 'yao' } }, yao, false, [yao], []],
])('%s', async (_, paying, before, picked, isPatient, customers, payers) => {
  vi.clearAllMocks()
  isPaying.mockReturnValue(paying)
  cart.mockReturnValue(before)
  pickCustomer.mockResolvedValue(picked)
  showChoiceDialog.mockResolvedValue(isPatient)
  await openCustomerPicker()
  // Flattened arguments tell no call, [], from a call with nobody, [undefined].
  expect([setCustomer, setPayer].map(({ mock }) => mock.calls.flat())).toEqual([customers, payers])
})

test('a patient whose name was mistyped is whoever the sale is said to be for', async () => {
  isPaying.mockReturnValue(true)
  cart.mockReturnValue({ prescription: { patientName: 'Yoa' } })
  pickCustomer.mockResolvedValue(yao)
  showChoiceDialog.mockResolvedValue(true)
  await openCustomerPicker()
  // "Yoa" doesn't match Yao, so the question is asked. Answering that the sale is Yao's keeps the
  // typed name but marks the prescription as the customer's.
  expect(setPrescription).toHaveBeenCalledWith({ patientName: 'Yoa', isForCustomer: true })
})
