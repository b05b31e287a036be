import { expect, test, vi } from 'vitest'

const [kadi, yao] = [
  { id: 7, name: 'Kadi' },
  { id: 8, name: 'Yao' },
]
const cart = { customerId: kadi.id, customerName: kadi.name, coverage: {} }
const [pickCustomer, showConfirmDialog, setCustomer, isPaying] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()]
vi.mock('../../customers/page/CustomerPickerSheet', () => ({ pickCustomer }))
vi.mock('../../ui/showConfirmDialog', () => ({ showConfirmDialog }))
vi.mock('./useCart', () => ({ setCustomer, useCart: { getState: () => cart } }))
vi.mock('./useIsPaying', () => ({ useIsPaying: { getState: isPaying } }))
const { openCustomerPicker } = await import('./openCustomerPicker')

test.each([
  ['at the payment the insurance of the patient is not dropped unasked', true, yao, false, []],
  ['nor kept from going', true, yao, true, [[yao]]],
  ['the patient again', true, kadi, false, [[kadi]]],
  ['before the payment', false, yao, false, [[yao]]],
])('%s', async (_, paying, picked, isConfirmed, chosen) => {
  setCustomer.mockClear()
  isPaying.mockReturnValue(paying)
  pickCustomer.mockResolvedValue(picked)
  showConfirmDialog.mockResolvedValue(isConfirmed)
  await openCustomerPicker()
  expect(setCustomer.mock.calls).toEqual(chosen)
})
