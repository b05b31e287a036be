import { expect, test } from 'vitest'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import {
  type PrescriptionForm,
  type PrescriptionTerms,
  prescriptionDraft,
  prescriptionFaults,
  prescriptionForm,
} from './prescriptionForm'

const first: PrescriptionTerms = { isNarcotic: false, parentId: null }
const typed = (form: Partial<PrescriptionForm>) => ({
  ...prescriptionForm({ customerName: 'Awa' }, first),
  prescriber: 'Dr Yao',
  ...form,
})

test.each<[string, Partial<PrescriptionForm>, PrescriptionTerms, object]>([
  ['nothing is missing', {}, first, {}],
  ['no date', { prescribedOn: undefined }, first, { prescribedOn: "Choisissez la date de l'ordonnance" }],
  ['0 renewals', { isRenewable: true, renewals: '0' }, first, { renewals: '1 à 12' }],
  ['13 renewals', { isRenewable: true, renewals: '13' }, first, { renewals: '1 à 12' }],
  ['renewals that don’t count', { isRenewable: true, renewals: '' }, { ...first, isNarcotic: true }, {}],
  ['an exemption', { isExempted: true, prescriber: '', notes: ' ' }, first, { notes: 'Indiquez le motif' }],
])('%s', (_, form, terms, faults) => {
  expect(prescriptionFaults(typed(form), terms)).toEqual(faults)
})

test('an exemption has neither prescriber nor date, and renews nothing', () => {
  const form = typed({ isExempted: true, notes: ' urgence ', isRenewable: true, renewals: '3' })
  expect(prescriptionDraft(form, { ...first, parentId: 7 })).toEqual({
    patientName: 'Awa',
    prescriberName: null,
    prescriberInfo: null,
    prescribedOn: null,
    exempted: true,
    notes: 'urgence',
    renewals: 0,
    parentId: null,
  })
})

test('with a narcotic in the cart, an exemption is asked again as a prescription', () => {
  const prescription = { patientName: 'Awa', exempted: true, notes: 'urgence', renewals: 0 } as PrescriptionDraft
  expect(prescriptionForm({ prescription }, { ...first, isNarcotic: true }).isExempted).toBe(false)
})
