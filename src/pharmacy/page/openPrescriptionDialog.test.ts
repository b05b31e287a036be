/*
 * Checks who becomes customer and payer once the dialog has returned a patient name. Cart, dialog,
 * host and cover options are mocks: a case sets what they answer, then looks at which setters were
 * called.
 */
import { expect, test, vi } from 'vitest'

const [father, child] = [
  { id: 7, name: 'Kouassi Yao', code: 'C7' },
  { id: 8, name: 'Yao Junior', code: 'C8' },
]
const [showDialog, setCustomer, setPayer, setPrescription, cart] = [vi.fn(), vi.fn(), vi.fn(), vi.fn(), vi.fn()]
const [contractsOf, openCoverOptions] = [vi.fn(), vi.fn()]
vi.mock('../../cart/page/CartCoverageDialog', () => ({ openCoverOptions }))
vi.mock('../../ui/showDialog', () => ({ showDialog }))
vi.mock('./PrescriptionDialog', () => ({ PrescriptionDialog: () => null }))
vi.mock('../../cart/page/useCart', () => ({ setCustomer, setPayer, setPrescription, useCart: { getState: cart } }))
vi.mock('../../link/page/host', () => ({
  host: { customers: { listActive: async () => [father, child] }, insurance: { contractsOf } },
}))
/**
 * Imported only here because the mock factories read the constants above, which a static import
 * would reach before they are set.
 */
const { openPrescriptionDialog } = await import('./openPrescriptionDialog')

const forFather = { customerId: father!.id, customerName: 'Kouassi Yao' }

// An undefined payer means that setPayer was never called. "junior yao" still finds the child, in
// spite of case and word order. In the last case no customer is set, so no record is looked up.
test.each([
  ['the customer', forFather, 'Kouassi Yao', true, undefined],
  ['the child of whoever came', forFather, 'junior yao', true, [{ id: 7, name: 'Kouassi Yao' }, child]],
  ['somebody without a record', forFather, 'Bébé', false, undefined],
  ['a record, but nobody was chosen', {}, 'Yao Junior', false, undefined],
])('a prescription for %s', async (_, before, patientName, isForCustomer, payer) => {
  vi.clearAllMocks()
  cart.mockReturnValue(before)
  showDialog.mockResolvedValue({ patientName })
  expect(await openPrescriptionDialog(new Map())).toBe(true)
  expect(setPrescription).toHaveBeenCalledWith({ patientName, isForCustomer })
  expect(setPayer.mock.calls[0]).toEqual(payer)
})

const contract = { insurance: { isActive: true, validUntil: null }, insurer: { isActive: true } }
test.each([
  ['by their own contract, which is asked about', [contract], 1],
  ['by that of whoever came, who stays the patient', [], 0],
])('what was told to be insured stays insured: %s', async (_, contracts, asked) => {
  vi.clearAllMocks()
  // The replies follow the order in which the code reads the cart: at opening, then with coverage
  // when the patient is looked up, then without it, as if the change of customer had dropped it.
  // One more read in between would shift them.
  cart
    .mockReturnValueOnce(forFather)
    .mockReturnValueOnce({ ...forFather, coverage: {} })
    .mockReturnValue(forFather)
  showDialog.mockResolvedValue({ patientName: 'Yao Junior' })
  contractsOf.mockResolvedValue(contracts)
  await openPrescriptionDialog(new Map())
  expect([openCoverOptions, setPayer].map(({ mock }) => mock.calls.length)).toEqual([asked, asked])
})
