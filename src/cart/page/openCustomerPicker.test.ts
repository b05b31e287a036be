import { expect, test, vi } from 'vitest'

const [kadi, yao, awa] = ['Kadi', 'Yao', 'Awa'].map((name, index) => ({ id: index + 7, name }))
const [pickCustomer, showChoiceDialog] = [vi.fn(), vi.fn()]
const [setCustomer, setPayer, cart, isPaying] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()]
vi.mock('../../customers/page/CustomerPickerSheet', () => ({ pickCustomer }))
vi.mock('../../ui/showChoiceDialog', () => ({ showChoiceDialog }))
vi.mock('./useCart', () => ({ setCustomer, setPayer, useCart: { getState: cart } }))
vi.mock('./useIsPaying', () => ({ useIsPaying: { getState: isPaying } }))
const { openCustomerPicker } = await import('./openCustomerPicker')

const forKadi = { customerId: kadi!.id, customerName: 'Kadi' }
const paidByYao = { customerId: yao!.id, customerName: 'Yao', patient: kadi }

test.each([
  ['before the payment the sale is for whoever is chosen', false, forKadi, yao, undefined, [yao], []],
  ['at the payment they may only pay', true, forKadi, yao, false, [], [yao]],
  ['or be the right customer at last', true, forKadi, yao, true, [yao], []],
  ['an unanswered question changes nothing', true, forKadi, yao, undefined, [], []],
  ['nobody is left to owe it', true, forKadi, null, false, [], [undefined]],
  ['the patient pays after all', true, paidByYao, kadi, undefined, [kadi], []],
  ['back in the cart, who pays is chosen once more', false, paidByYao, yao, false, [], [yao]],
  ['or is another', false, paidByYao, awa, false, [], [awa]],
  ['a sale for nobody yet', true, {}, yao, undefined, [yao], []],
])('%s', async (_, paying, before, picked, isPatient, customers, payers) => {
  vi.clearAllMocks()
  isPaying.mockReturnValue(paying)
  cart.mockReturnValue(before)
  pickCustomer.mockResolvedValue(picked)
  showChoiceDialog.mockResolvedValue(isPatient)
  await openCustomerPicker()
  expect([setCustomer, setPayer].map(({ mock }) => mock.calls.flat())).toEqual([customers, payers])
})
