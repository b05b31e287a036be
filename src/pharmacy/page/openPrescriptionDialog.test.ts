import { expect, test, vi } from 'vitest'

const [father, child] = [
  { id: 7, name: 'Kouassi Yao', code: 'C7' },
  { id: 8, name: 'Yao Junior', code: 'C8' },
]
const [showDialog, setCustomer, setPayer, setPrescription, cart] = [vi.fn(), vi.fn(), vi.fn(), vi.fn(), vi.fn()]
vi.mock('../../ui/showDialog', () => ({ showDialog }))
vi.mock('./PrescriptionDialog', () => ({ PrescriptionDialog: () => null }))
vi.mock('../../cart/page/useCart', () => ({ setCustomer, setPayer, setPrescription, useCart: { getState: cart } }))
vi.mock('../../link/page/host', () => ({ host: { customers: { listActive: async () => [father, child] } } }))
const { openPrescriptionDialog } = await import('./openPrescriptionDialog')

const forFather = { customerId: father!.id, customerName: 'Kouassi Yao' }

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
