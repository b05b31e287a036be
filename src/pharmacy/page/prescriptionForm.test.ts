/*
 * Checks the prescription form both ways: from a draft or customer to the fields, and from the
 * fields to faults and a draft. The helper typed gives a complete form without faults, of which a
 * case changes just what it is about.
 */
import { expect, test } from 'vitest'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import {
  choosePrescriber,
  type PrescriptionForm,
  type PrescriptionTerms,
  prescriptionDraft,
  prescriptionFaults,
  prescriptionForm,
  specialityIn,
} from './prescriptionForm'

const first: PrescriptionTerms = { isNarcotic: false, parentId: null }
/**
 * The patient comes from customerName and the date defaults to today, so the prescriber is all
 * that is left to fill in.
 */
const typed = (form: Partial<PrescriptionForm>) => ({
  ...prescriptionForm({ customerName: 'Awa' }, first),
  prescriber: 'Dr Yao',
  ...form,
})

// The first serving counts among the times, so 2 renewals allow 1 to 3 and 4 is refused. Empty
// renewals read as 0, yet give no fault with a narcotic, which can't be renewed. The exemption
// fails although notes are filled, as only reason counts for it.
test.each<[string, Partial<PrescriptionForm>, PrescriptionTerms, object]>([
  ['nothing is missing', {}, first, {}],
  ['no date', { prescribedOn: undefined }, first, { prescribedOn: "Choisissez la date de l'ordonnance" }],
  ['0 renewals', { isRenewable: true, renewals: '0' }, first, { renewals: '1 à 12' }],
  ['13 renewals', { isRenewable: true, renewals: '13' }, first, { renewals: '1 à 12' }],
  ['more months than prescribed', { isRenewable: true, renewals: '2', times: '4' }, first, { times: '1 à 3' }],
  ['renewals that don’t count', { isRenewable: true, renewals: '' }, { ...first, isNarcotic: true }, {}],
  ['an exemption', { isExempted: true, prescriber: '', notes: 'x' }, first, { reason: 'Indiquez le motif' }],
])('%s', (_, form, terms, faults) => {
  expect(prescriptionFaults(typed(form), terms)).toEqual(faults)
})

test('an exemption has neither prescriber nor date, and renews nothing', () => {
  const form = typed({ isExempted: true, reason: ' urgence ', notes: 'x', isRenewable: true, renewals: '3' })
  // The parent 7 and the 3 renewals are dropped, and the trimmed reason takes the place of the
  // notes.
  expect(prescriptionDraft(form, { ...first, parentId: 7 }, new Map([[4, 2]]))).toEqual({
    patientName: 'Awa',
    prescriberName: null,
    prescriberInfo: null,
    prescribedOn: null,
    exempted: true,
    exemptedQuantities: [[4, 2]],
    notes: 'urgence',
    renewals: 0,
    parentId: null,
  })
})

test('with a narcotic in the cart, an exemption is asked again as a prescription', () => {
  const prescription = { patientName: 'Awa', exempted: true, notes: 'urgence', renewals: 0 } as PrescriptionDraft
  const form = prescriptionForm({ prescription }, { ...first, isNarcotic: true })
  expect(form).toMatchObject({ isExempted: false, reason: 'urgence', notes: '' })
})

test('a speciality goes with the prescriber who was chosen, also after the dialog was closed; a typed one stays', () => {
  const yao = { name: 'Dr Yao', info: 'Cardiologue' }
  const kone = { name: 'Dr Koné', info: null }
  const choose = (form: PrescriptionForm, chosen: typeof yao | typeof kone) => ({
    ...form,
    ...choosePrescriber(chosen, form),
  })
  // Closes and reopens the dialog in effect: isInfoTyped in the draft decides whether the
  // speciality comes back as typed or as part of the chosen prescriber.
  const reopened = (form: PrescriptionForm) =>
    prescriptionForm({ prescription: prescriptionDraft(form, first, new Map()) }, first)

  const chosen = reopened(choose(typed({}), yao))
  expect(specialityIn(chosen)).toBe('Cardiologue')
  expect(specialityIn({ ...chosen, prescriber: 'Dr Aka' })).toBe('')
  expect(specialityIn(choose(chosen, kone))).toBe('')
  // A typed speciality comes back as info, which wins over that of whoever is chosen next.
  expect(specialityIn(choose(reopened({ ...chosen, info: 'CHU' }), kone))).toBe('CHU')
  // An emptied field is '' and would hide the speciality of the one chosen, so choosePrescriber
  // resets it to undefined.
  expect(specialityIn(choose({ ...chosen, info: '' }, yao))).toBe('Cardiologue')
})
