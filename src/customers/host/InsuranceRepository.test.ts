/*
 * Runs the insurance repository against a fresh database for each test, with one customer and a
 * seller whose role has no rights. Work is done either as that seller or as user 1, which shows
 * where saving asks for a right and where it doesn't. The longer tests follow one contract through
 * expiry, removal and renewal, so their steps build on each other and can't be reordered.
 */
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Secret } from '../../data/db/Secret'
import { CustomersTable, InsurerBillsTable, RolesTable, SaleCoveragesTable, UsersTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { contractLabel } from '../PatientContract'
import { type ContractDraft, InsuranceRepository, type InsurerDraft } from './InsuranceRepository'

let db: AppDatabase
let insurance: InsuranceRepository
let sellerId: number
let customerId: number

beforeEach(() => {
  db = testDatabase()
  insurance = new InsuranceRepository(db)
  customerId = db.insert(CustomersTable, { code: 'C', name: 'Awa' })
  // Without any right.
  const roleId = db.insert(RolesTable, { name: 'Stagiaire', slug: 'stagiaire' })
  sellerId = db.insert(UsersTable, { name: 'Koffi', email: 'k@k.k', password: new Secret('x'), roleId })
})

/**
 * The blanks round the name and the blank short name are there to be trimmed: they are stored as
 * 'Assur' and null.
 */
const insurer = (values: Partial<InsurerDraft> = {}): InsurerDraft => ({
  name: ' Assur ',
  shortName: ' ',
  kind: 'private',
  defaultRate: 72.5,
  scope: 'all',
  usesReferencePrice: false,
  requiresVoucher: true,
  contactName: null,
  phone: null,
  email: null,
  address: null,
  paymentTermDays: 0,
  isActive: true,
  ...values,
})
/**
 * Insurer 1 has to be in the test database for the tests that keep this default, since contractsOf
 * joins the insurers and would leave the contract out.
 */
const contract = (values: Partial<ContractDraft> = {}): ContractDraft => ({
  customerId,
  insurerId: 1,
  memberNumber: ' M1 ',
  holderName: 'Yao',
  relation: 'self',
  rate: null,
  saleCeiling: null,
  yearCeiling: null,
  validUntil: null,
  priority: 1,
  ...values,
})
const asSeller = <T>(work: () => T) => actingAs(sellerId, work)

test('whoever sells adds what a patient lacks, and renews what has expired, but changes nothing else', () => {
  const insurerId = asSeller(() => insurance.saveInsurer(insurer()))
  // It has expired from the start, so the seller may still change it further down. The holder is
  // dropped because the relation is 'self'.
  const id = asSeller(() => insurance.saveContract(contract({ insurerId, validUntil: new Date(2020, 0, 1) })))
  expect(insurance.contractsOf(customerId)).toMatchObject([{ insurance: { memberNumber: 'M1', holderName: null } }])

  // The draft's validUntil of null lifts the expiry. As a child's contract it keeps the holder's
  // name.
  asSeller(() => insurance.saveContract(contract({ insurerId, relation: 'child' }), id))
  const [renewed] = insurance.contractsOf(customerId)
  // The contract has no rate of its own, so the label shows the insurer's 72.5.
  expect([contractLabel(renewed!), renewed!.insurance.holderName]).toEqual(['Assur 72,5 %', 'Yao'])
  // The same call as before is now refused: the renewal made the contract usable, and changing a
  // usable one takes the right.
  expect(() => asSeller(() => insurance.saveContract(contract({ insurerId }), id))).toThrow('Gérer les clients')
  // Only the rate is given. Insurer, number and holder come from the stored row.
  actingAs(1, () => insurance.saveContract({ customerId, rate: 90 }, id))
  expect(insurance.contractsOf(customerId)[0]!.insurance).toMatchObject({ insurerId, rate: 90, holderName: 'Yao' })
  expect(() => asSeller(() => insurance.saveInsurer(insurer(), insurerId))).toThrow('Gérer les assurances')

  actingAs(1, () => insurance.saveInsurer(insurer({ shortName: 'as', isActive: false }), insurerId))
  actingAs(1, () => insurance.saveInsurer({ phone: '07' }, insurerId))
  expect(insurance.insurers()[0]).toMatchObject({ shortName: 'as', phone: '07', isActive: false, defaultRate: 72.5 })
  insurance.deactivateContract(id)
  expect(insurance.contractsOf(customerId)).toEqual([])
  // Removed contracts aren't among those of the customer, so the id isn't found and the call ends
  // before any right is asked for.
  expect(() => insurance.saveContract(contract(), id)).toThrow('a été retirée')
})

test('a contract that was removed and is added again goes on with its year', () => {
  const add = (memberNumber: string) =>
    asSeller(() => insurance.saveContract(contract({ memberNumber, yearCeiling: 9000 })))
  const patientInsuranceId = add('M1')
  const covered = { saleId: 1, insurerId: 1, patientInsuranceId, patientName: 'Awa', rate: 70 }
  // Uses up the whole year's ceiling of 9000, which makes it visible later whether the same row
  // was taken up again.
  db.insert(SaleCoveragesTable, { ...covered, baseAmount: 9000, amount: 9000 })
  // Neither number matches the row at that moment: it holds M1 when M2 is added, then M2 when M1
  // is. Each time the removed row is taken up all the same, and gets the new number.
  for (const number of ['M2', 'M1']) {
    insurance.deactivateContract(patientInsuranceId)
    add(number)
  }
  // Numbers are compared trimmed and in lower case, so this is M1 again, and still valid.
  expect(() => add('m1 ')).toThrow('déjà cette assurance')
  const expire = { customerId, validUntil: new Date(2020, 0, 1) }
  actingAs(1, () => insurance.saveContract(expire, patientInsuranceId))
  // An expired contract doesn't count as a double, so the same number passes and renews the old
  // row.
  add('m1')
  // No row has this number and none is inactive, so this one becomes a new row.
  const other = add('M2')
  const rename = (memberNumber: string) => () =>
    actingAs(1, () => insurance.saveContract({ customerId, memberNumber }, other))
  expect(rename('M1')).toThrow('déjà cette assurance')
  // Its own row is left out of the search for doubles.
  expect(rename('M2')).not.toThrow()
  const remaining = insurance
    .contractsOf(customerId)
    .map(({ insurance, yearRemaining }) => [insurance.id, yearRemaining])
  // The first has 9000 - 9000 = 0 left, the new one its full 9000. Both have priority 1, so the id
  // decides the order.
  expect(remaining).toEqual([
    [patientInsuranceId, 0],
    [patientInsuranceId + 1, 9000],
  ])
})

test('a corrected number reaches the sales that the insurer hasn’t seen, if that is wanted', () => {
  const save = (memberNumber: string, correctsSales?: boolean) =>
    actingAs(1, () => insurance.saveContract({ customerId, memberNumber }, patientInsuranceId, correctsSales))
  const patientInsuranceId = actingAs(1, () => insurance.saveContract(contract()))
  const period = { insurerId: 1, periodFrom: new Date(), periodTo: new Date() }
  const draft = db.insert(InsurerBillsTable, { ...period, number: 'B1' })
  const sent = db.insert(InsurerBillsTable, { ...period, number: 'B2', status: 'sent' })
  const covered = { saleId: 1, insurerId: 1, patientInsuranceId, patientName: 'Awa', memberNumber: 'M1' }
  // In turn: not billed yet, on a draft, on a bill that was sent, under another number, and of
  // another contract. Only the first two count as unsent.
  for (const values of [
    {},
    { status: 'billed' as const, billId: draft },
    { status: 'billed' as const, billId: sent },
    { memberNumber: 'M0' },
    { patientInsuranceId: 99 },
  ])
    db.insert(SaleCoveragesTable, { ...covered, rate: 70, baseAmount: 100, amount: 70, ...values })
  const numbers = () =>
    db
      .select()
      .from(SaleCoveragesTable)
      .all()
      .map(row => row.memberNumber)

  expect(insurance.unsentSales(patientInsuranceId)).toBe(2)
  // The sales are changed before the contract, because they are found by the number that its row
  // still holds, here M1.
  save('M2', true)
  expect(numbers()).toEqual(['M2', 'M2', 'M1', 'M0', 'M1'])
  // Without the flag the contract moves on to M3 while its sales stay at M2.
  save('M3')
  expect(numbers()[0]).toBe('M2')

  insurance.deactivateContract(patientInsuranceId)
  expect(insurance.formerContract({ customerId, insurerId: 1, memberNumber: 'M2' })).toMatchObject({
    memberNumber: 'M3',
  })
  // Brings the contract back to M2, the number on its sales. With M3 in the row, the correction
  // below would find none of them.
  actingAs(1, () => insurance.saveContract(contract({ memberNumber: 'M2' })))
  insurance.deactivateContract(patientInsuranceId)
  // No id is given, yet the sales are corrected: the removed contract is found first, and its
  // unsent sales are those meant.
  actingAs(1, () => insurance.saveContract(contract({ memberNumber: 'M4' }), undefined, true))
  expect(numbers()).toEqual(['M4', 'M4', 'M1', 'M0', 'M1'])
})

test.each<[string, Partial<InsurerDraft>]>([
  ['Le nom est requis', { name: ' ' }],
  ['Entre 1 et 100 %', { defaultRate: 0 }],
  ['Entre 1 et 100 %', { defaultRate: 100.01 }],
  ['Au plus 999 jours', { paymentTermDays: 999_999_999_999 }],
])('refuses an insurer: %s', (message, values) => {
  // Nobody is acting here, which works because a new insurer asks for no right.
  expect(() => insurance.saveInsurer(insurer(values))).toThrow(message)
})

test.each<[string, Partial<ContractDraft>]>([
  ['Le numéro est requis', { memberNumber: ' ' }],
  ['Entre 1 et 100 %', { rate: -5 }],
])('refuses a contract: %s', (message, values) => {
  expect(() => insurance.saveContract(contract(values))).toThrow(message)
})
