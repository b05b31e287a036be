/*
 * Runs carts through SaleCalls with PreSaleChecks as its only check, and looks at which question
 * is still open or what the recorded sale leaves behind. A question is answered by values in the
 * cart, some of which count only once the owner has approved the right for the cashier. The later
 * tests serve a prescription, then renew it sale by sale, and compare what is still offered,
 * counted and left. All helpers share the database and product ids that are set anew before each
 * test, so none of them can be used while the tests are being declared.
 */
import { beforeEach, expect, test } from 'vitest'
import { addTestUser } from '../../auth/host/addTestUser'
import { giveApproval } from '../../auth/host/approvals'
import { type Cart, cartTotal, emptyCart } from '../../cart/Cart'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { PrescriptionList } from '../../catalog/PrescriptionList'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import { Unanswered } from '../../checkout/Unanswered'
import type { AppPermission } from '../../common/AppPermission'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  CustomersTable,
  PatientProfilesTable,
  PrescriptionItemsTable,
  ProductReviewsTable,
  ReturnItemsTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import { StockRepository } from '../../stock/host/StockRepository'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import { isRenewable, renewalsLeft, restOfRenewal } from '../PrescriptionView'
import { PatientCalls } from './PatientCalls'
import { PreSaleChecks } from './PreSaleChecks'
import { PrescriptionRenewals } from './PrescriptionRenewals'
import { PrescriptionsRepository } from './PrescriptionsRepository'

/**
 * Gives the approvals, and is asked nothing about his own right to dispense, which is why the
 * renewal tests sell as him.
 */
const owner = 1
/**
 * The padded and blank texts are on purpose: the recorded prescription must hold "Awa", and null
 * for prescriber and notes.
 */
const draft: PrescriptionDraft = {
  patientName: ' Awa ',
  prescriberName: ' ',
  prescriberInfo: null,
  prescribedOn: new Date(2027, 0, 1),
  exempted: false,
  notes: '',
  renewals: 2,
  parentId: null,
}
let db: AppDatabase
let cashier: number
let savon: number
let codeine: number
let morphine: number

// The order of the products matters: codeine gets id 2, which some expectations below spell out as
// "Produit 2" or as a bare 2.
beforeEach(() => {
  db = testDatabase()
  cashier = addTestUser(db)
  savon = new ProductRepository(db).insertProduct({ name: 'Savon', sku: 'SAVON' })
  codeine = addMedicine('Codéine', 'list1')
  morphine = addMedicine('Morphine', 'narcotic')
  // Without this stock, each cart with morphine would stop at the stock question. Codeine and
  // savon get none here and can be sold all the same.
  new StockRepository(db).setStockTo(morphine, owner, 2)
})

/**
 * The molecule is the name unless another is given, which is how a generic is made. All share the
 * class "Opioïdes", whatever they are called, so an allergy to it matches each of them.
 */
function addMedicine(name: string, list: PrescriptionList, dci = name, strength = {}): number {
  const id = new ProductRepository(db).insertProduct({ name, sku: name })
  new MedicineRepository(db).saveMedicine(id, { list, dci, therapeuticClass: 'Opioïdes', ...strength })
  return id
}

/**
 * Lines are named "Produit" and the id, unlike the catalogue, so an expectation shows which of the
 * two names was used. Each unit costs 100.
 */
function cart(quantities: [productId: number, quantity: number][], values: Partial<Cart> = {}): Cart {
  const items = quantities.map(([productId, quantity]) => ({
    ...{ productId, quantity, productName: `Produit ${productId}`, unitPrice: 100, taxRate: 0 },
    ...{ sentQuantity: 0, allowDecimals: false, priceTypeId: 1, priceTypeName: 'Détail' },
  }))
  return { ...emptyCart('cart'), items, ...values }
}

/**
 * Built anew for each call, so nothing but the database carries over from one question to the
 * next.
 */
const sales = () => new SaleCalls(db, () => undefined, [new PreSaleChecks(db)])
/**
 * The work runs in a transaction on behalf of the user. "cart" is also the id of the test carts
 * and the key of the approvals; change the three together.
 */
const asUser = <T>(userId: number, work: () => T) =>
  runForPage({ id: 'p', userId }, () => db.transaction(work as () => never), 'cart') as T
/**
 * Undefined means that nothing is left to ask and the sale may go on.
 */
const question = (cart: Cart, userId = cashier) => asUser(userId, () => sales().openQuestion(cart))
const approve = (right: AppPermission) => giveApproval(db, cashier, right, owner, { key: 'cart' })

test('asks first for the list of what was imported without one', () => {
  // The cart has no prescription either, yet the review is what is asked first.
  db.insert(ProductReviewsTable, { productId: codeine })
  expect(question(cart([[codeine, 1]]))).toEqual({ kind: 'reviews', productIds: [codeine] })
})

test('a narcotic is never sold beyond its stock, anything else is', () => {
  // These carts have no prescription, so "prescription" tells that the stock check was passed.
  // 2.0004 against 2 is taken for rounding, 2.001 isn't.
  const kindOf = (quantity: number) => question(cart([[morphine, quantity]]))?.kind
  expect([2, 2.0004, 2.001].map(kindOf)).toEqual(['prescription', 'prescription', 'narcoticsStock'])
  expect(question(cart([[morphine, 3]]))).toMatchObject({
    texts: ['« Morphine » : 2 en stock pour 3 au panier.'],
  })
  expect(question(cart([[savon, 9]]))).toBeUndefined()
})

test('an override of an allergy holds for this patient and these medicines, if a manager gave it', () => {
  const customerId = db.insert(CustomersTable, { code: 'C1', name: 'Awa' })
  // Semicolons, commas and line breaks separate allergies. "op" is only the beginning of the class
  // and doesn't match, "OPIOIDES" matches without its accent, and savon isn't in the cart: one
  // match is left.
  db.insert(PatientProfilesTable, { customerId, allergies: 'op; OPIOIDES,\n savon' })
  const asked = (items: [number, number][], allergyOverrideKey?: string) =>
    question(cart(items, { customerId, prescription: draft, allergyOverrideKey }))
  const match = { customerId, patientName: 'Awa', productName: 'Codéine', allergy: 'OPIOIDES' }
  expect(asked([[codeine, 1]])).toEqual({ kind: 'allergies', matches: [match] })

  // The key names the customer, the product and the allergy, but no quantity.
  const override = `${customerId}:Codéine|OPIOIDES`
  // The key alone does nothing until the right has been approved.
  expect(asked([[codeine, 1]], override)?.kind).toBe('allergies')
  approve('pharmacy.allergy_override')
  // Five boxes instead of one are still covered, and the next question comes up. Morphine, below,
  // adds a match that the key doesn't name, so the allergies are asked again.
  expect(asked([[codeine, 5]], override)?.kind).toBe('dispensing')
  expect(
    asked(
      [
        [codeine, 1],
        [morphine, 1],
      ],
      override,
    )?.kind,
  ).toBe('allergies')
})

test('whoever pays for a child is asked about the allergies of the child, not of a namesake', () => {
  const addPatient = (name: string, allergies: string) => {
    // The code is made of name and allergies to keep the two Moussas apart.
    const customerId = db.insert(CustomersTable, { code: `${name} ${allergies}`, name })
    db.insert(PatientProfilesTable, { customerId, allergies })
    return customerId
  }
  const child = addPatient('Moussa Sow', 'codeine')
  const father = addPatient('Ibrahim Sow', 'iode')
  const namesake = addPatient('Moussa SOW', 'iode')
  // False stands for any other question, or none, as long as it isn't about allergies.
  const asked = (customerId: number | undefined, patientName: string) => {
    const found = question(cart([[codeine, 1]], { customerId, prescription: { ...draft, patientName } }))
    return found?.kind === 'allergies' && found.matches.map(match => match.customerId)
  }
  // The name is found whatever the order of its words, their case or a space at the end, with the
  // father as customer or with none.
  expect([asked(father, 'SOW Moussa '), asked(undefined, 'Moussa Sow')]).toEqual([[child], [child]])
  // The father's own record says iode, "Sow" alone isn't a full name, and the namesake, being the
  // customer himself, is judged by his own record: none of them meets the child's allergy.
  expect([asked(father, 'Ibrahim Sow'), asked(father, 'Sow'), asked(namesake, 'Moussa Sow')]).toEqual([
    false,
    false,
    false,
  ])
})

// The columns are a title, what is in the cart, changes to the draft (undefined for no
// prescription at all), the approved right and the expected question. The table is built before
// any product exists, so codeine has to be written as 2. An authorised exemption leaves no
// question, not even about dispensing.
test.each<[string, 'codeine' | 'both', Partial<PrescriptionDraft> | undefined, AppPermission | undefined, string?]>([
  ['without a prescription', 'codeine', undefined, undefined, 'prescription'],
  ['with one for nobody', 'codeine', { patientName: '' }, undefined, 'prescription'],
  ['with one, the seller needs the right', 'codeine', {}, undefined, 'dispensing'],
  ['an exemption that nobody authorised', 'codeine', { exempted: true }, undefined, 'prescription'],
  ['an authorised exemption', 'codeine', { exempted: true }, 'pharmacy.no_prescription', undefined],
  [
    'beyond what was authorised',
    'codeine',
    { exempted: true, exemptedQuantities: [[2, 0.5]] },
    'pharmacy.no_prescription',
    'prescription',
  ],
  ['never for a narcotic', 'both', { exempted: true }, 'pharmacy.no_prescription', 'prescription'],
])('listed medicines %s', (_, held, prescription, approved, kind) => {
  if (approved) approve(approved)
  const items: [number, number][] = [[codeine, 1], ...(held === 'both' ? [[morphine, 1] as [number, number]] : [])]
  // The exemption covers exactly the cart unless the row says otherwise: half a box of codeine
  // against the one that is sold is too little.
  const sold = cart(items, { prescription: prescription && { ...draft, exemptedQuantities: items, ...prescription } })
  expect(question(sold)?.kind).toBe(kind)
})

test('a narcotic is never renewed: it takes a sale of its own', () => {
  // No prescription 7 exists in this database. Codeine gets by without an error all the same, and
  // morphine is refused outright instead of leading to a question.
  const renewed = (productId: number) => () =>
    question(cart([[productId, 1]], { prescription: { ...draft, parentId: 7 } }))
  expect(renewed(codeine)).not.toThrow()
  expect(renewed(morphine)).toThrow('Un stupéfiant ne se renouvelle pas')
})

test('what a manager lets a seller serve holds for these quantities', () => {
  const sold = cart(
    [
      [codeine, 1],
      [savon, 1],
      [morphine, 2],
    ],
    { prescription: draft },
  )
  const asked = question(sold)
  // Savon isn't listed and so isn't part of the key. One narcotic in the cart makes the narcotic
  // right the one that is asked for, for the codeine too.
  const authorization = `pharmacy.dispense_narcotic:${codeine}×1,${morphine}×2`
  const action = `Délivrance : Produit ${codeine}, Produit ${morphine}`
  expect(asked).toEqual({ kind: 'dispensing', right: 'pharmacy.dispense_narcotic', action, authorization })
  const authorised = { prescription: draft, dispensingAuthorization: authorization }
  // As with allergies, the key counts only together with the approval that follows.
  expect(question({ ...sold, ...authorised })?.kind).toBe('dispensing')
  approve('pharmacy.dispense_narcotic')
  expect(question({ ...sold, ...authorised })).toBeUndefined()
  // Five savons instead of one change nothing, whereas a second box of codeine, below, makes the
  // key differ and the question return.
  expect(
    question(
      cart(
        [
          [codeine, 1],
          [savon, 5],
          [morphine, 2],
        ],
        authorised,
      ),
    ),
  ).toBeUndefined()
  expect(
    question(
      cart(
        [
          [codeine, 2],
          [morphine, 2],
        ],
        authorised,
      ),
    )?.kind,
  ).toBe('dispensing')
  expect(question(sold, owner)).toBeUndefined()
})

test('the sale leaves its prescription, with every listed line and who answered for them', () => {
  // Four units at 100 each, over three lines.
  const addUp = { payments: [], shown: { total: 400, insurerShare: 0 }, changeVoucher: 0 }
  const customerId = db.insert(CustomersTable, { code: 'C1', name: 'Awa' })
  const payer = db.insert(CustomersTable, { code: 'C2', name: 'Yao' })
  approve('pharmacy.dispense_listed')
  // The authorization adds up both lines of codeine, 1 and 2, while the prescription keeps them as
  // two items.
  const authorization = `pharmacy.dispense_listed:${codeine}×3`
  const sold = cart(
    [
      [codeine, 1],
      [savon, 1],
      [codeine, 2],
    ],
    { customerId: payer, patient: { id: customerId }, prescription: draft },
  )
  const paid = { ...sold, dispensingAuthorization: authorization }
  const { prescription, sale } = asUser(cashier, () => sales().record(paid, addUp))
  // The cashier made the sale, but the owner, who approved it, is the one who validated it.
  expect(prescription).toMatchObject({
    ...{ saleId: sale.id, customerId, patientName: 'Awa', prescriberName: null, notes: null, renewals: 2 },
    ...{ userId: cashier, validatedBy: owner },
  })
  expect(prescription?.number).toMatch(/^ORD\d{6}0001$/)
  expect(db.select().from(PrescriptionItemsTable).all()).toMatchObject([{ quantity: 1 }, { quantity: 2 }])
  // With his insurance, the sale is in his name.
  asUser(cashier, () => sales().record({ ...paid, patient: undefined }, addUp))
  // The second sale names no patient, only the payer and a prescription for Awa. Both sales count
  // for her, with two lines of codeine each, which makes 4; the payer has none, though the first
  // sale is in his name.
  expect([sale.customerId, ...[payer, customerId].map(id => new PatientCalls(db).dispensedTo(id).length)]).toEqual([
    payer,
    0,
    4,
  ])
})

/**
 * Sells as the owner and pays in full, so that the prescription is the only thing that can stop
 * the sale. An open question makes it throw, as the test of a spent renewal below relies on.
 */
function serve(items: [productId: number, quantity: number][], values: Partial<PrescriptionDraft>) {
  const sold = cart(items, { prescription: { ...draft, ...values } })
  const amount = cartTotal(sold)
  const payments = [{ paymentMethodId: 1, amount, reference: null }]
  const tender = { payments, shown: { total: amount, insurerShare: 0 }, changeVoucher: 0 }
  return asUser(owner, () => sales().record(sold, tender)).prescription!
}

test('a renewal is served as often as was prescribed, whatever other sales were begun with it', () => {
  const { id: parentId } = serve([[codeine, 1]], { renewals: 2 })
  const renewal = { parentId, notes: 'Renouvellement 1/2, appeler' }
  // A cart with the prescribed codeine and another medicine of the given molecule. It is only
  // asked, never recorded, so it uses up no renewal.
  const beside = (dci: string) => () => {
    const items: [number, number][] = [codeine, addMedicine(`${dci} générique`, 'list1', dci)].map(id => [id, 1])
    return question(cart(items, { prescription: { ...draft, ...renewal } }), owner)
  }
  // The molecule is compared without regard to case and accents, so "CODEINE" belongs to the
  // prescription and "Tramadol" doesn't.
  expect(beside('CODEINE')).not.toThrow()
  expect(beside('Tramadol')).toThrow("n'est pas ou plus à renouveler sur cette ordonnance : vendez-le à part.")
  // The draft still says 2 renewals, but a renewal can't be renewed itself, so 0 is stored.
  expect(serve([[codeine, 1]], renewal)).toMatchObject({ renewals: 0, notes: 'Renouvellement 1/2, appeler' })
  // The number in the notes is written anew when the sale is recorded, since others may have
  // served a renewal meanwhile; the words behind it stay.
  expect(serve([[codeine, 1]], renewal).notes).toBe('Renouvellement 2/2, appeler')
  expect(() => serve([[codeine, 1]], renewal)).toThrow(Unanswered)
  const begun = cart([[codeine, 1]], { prescription: { ...draft, ...renewal } })
  expect(question(begun, owner)).toMatchObject({ kind: 'prescription', isRenewalSpent: true })
})

test('each medicine is renewed as often as was prescribed: one that a renewal went without is still to be had', () => {
  const amlodipine = addMedicine('Amlodipine', 'list1')
  const [codeineGeneric, amlodipineGeneric] = ['Codéine', 'Amlodipine'].map(dci =>
    addMedicine(`${dci} générique`, 'list1', dci),
  ) as [number, number]
  // What isn't in stock wouldn't be offered for renewal.
  for (const id of [amlodipine, codeine]) new StockRepository(db).setStockTo(id, owner, 9)
  const { id: parentId } = serve(
    [
      [amlodipine, 1],
      [codeine, 1],
    ],
    { renewals: 2 },
  )
  const prescriptions = new PrescriptionsRepository(db)
  // Renewals served, renewals left, the note of the next one, then the catalogue names of what is
  // offered. The repository's count of renewable prescriptions must agree with the view at every
  // step.
  const state = () => {
    const { items, draft } = asUser(owner, () => new PrescriptionRenewals(db).renewalOf(parentId))
    const view = prescriptions.view(parentId)!
    expect(prescriptions.countRenewable()).toBe(isRenewable(view) ? 1 : 0)
    return [view.renewalsServed, renewalsLeft(view), draft.notes, ...items.map(({ bundle }) => bundle.product.name)]
  }
  // 9/9 is wrong on purpose: the note that comes back shows the number that was worked out.
  const renew = (productId: number) => serve([[productId, 1]], { parentId, notes: 'Renouvellement 9/9' }).notes

  expect(renew(amlodipineGeneric)).toBe('Renouvellement 1/2')
  // One renewal of amlodipine makes one served, but two are left, because codeine still has both
  // of its own.
  expect(state()).toEqual([1, 2, 'Renouvellement 2/2', 'Amlodipine', 'Codéine'])
  // The number follows the medicine and not the sale: the first codeine is 1/2 although a renewal
  // came before it.
  expect([renew(codeineGeneric), renew(amlodipine)]).toEqual(['Renouvellement 1/2', 'Renouvellement 2/2'])
  expect(state()).toEqual([2, 1, 'Renouvellement 2/2', 'Codéine'])
  // Brand and generic share one count, so both are refused once it is used up.
  for (const id of [amlodipine, amlodipineGeneric]) expect(() => renew(id)).toThrow("n'est pas ou plus à renouveler")
  const last = serve([[codeine, 1]], { parentId })
  expect(state()).toEqual([2, 0, 'Renouvellement 1/2'])
  // Brings back the first line of a prescription by writing a return row directly, which is enough
  // for the counts to change.
  const bringBackFirst = (id: number) => {
    const { saleItemId, productId, productName } = prescriptions.view(id)!.items[0]!
    const line = { returnId: 1, saleItemId: saleItemId!, productId, productName, quantity: 1 }
    db.insert(ReturnItemsTable, { ...line, unitPrice: 0, subtotal: 0, total: 0 })
  }
  bringBackFirst(last.id)
  expect(state()).toEqual([2, 1, 'Renouvellement 2/2', 'Codéine'])
  // The renewals of what came back were none of the other one.
  bringBackFirst(parentId)
  // Amlodipine came first on the prescription and no longer counts. Of codeine, one renewal stands
  // and one was brought back, hence 1 served and 1 left.
  expect(state()).toEqual([1, 1, 'Renouvellement 2/2', 'Codéine'])
})

test('of two boxes, the one that a renewal went without is still to be had', () => {
  new StockRepository(db).setStockTo(codeine, owner, 9)
  const { id: parentId } = serve([[codeine, 2]], { renewals: 2 })
  // The first number is for the next renewal, the second for what the current one went without;
  // undefined means that nothing is offered.
  const offered = () =>
    (['next', 'missing'] as const).map(
      kind => asUser(owner, () => new PrescriptionRenewals(db).renewalOf(parentId, kind)).items[0]?.quantity,
    )
  const prescriptions = new PrescriptionsRepository(db)
  // Two renewals of two boxes make four. After 1, the renewal lacks one box; after 3, the second
  // has begun and lacks one; after 4, both are used up. The sale of two gets the note 1/2 because
  // it first completes the first renewal.
  const served = [1, 2, 1].map(quantity => {
    const { notes } = serve([[codeine, quantity]], { parentId, notes: 'Renouvellement 9/9' })
    const view = prescriptions.view(parentId)!
    return [notes, offered(), view.renewalsServed, renewalsLeft(view), prescriptions.countRenewable()]
  })
  expect(served).toEqual([
    ['Renouvellement 1/2', [2, 1], 1, 2, 1],
    ['Renouvellement 1/2', [1, 1], 2, 1, 1],
    ['Renouvellement 2/2', [undefined, undefined], 2, 0, 0],
  ])
})

test('who fetches a box strip by strip has used up the renewal with the last one', () => {
  new StockRepository(db).setStockTo(codeine, owner, 9)
  // Three strips make a box.
  const unit = { parentId: codeine, label: 'Plaquette', factor: 3, price: 50, barcode: '' }
  const strip = asUser(owner, () => new PackService(db).createSaleUnit(unit))
  const { id: parentId } = serve([[codeine, 1]], { renewals: 2 })
  const served = [1, 1, 1, 3].map(quantity => {
    serve([[strip, quantity]], { parentId })
    const view = new PrescriptionsRepository(db).view(parentId)!
    const offered = (['next', 'missing'] as const).map(kind =>
      asUser(owner, () => new PrescriptionRenewals(db).renewalOf(parentId, kind)).items.map(({ bundle, quantity }) => [
        bundle.product.id,
        quantity,
      ]),
    )
    return [view.renewalsServed, restOfRenewal(view), ...offered, renewalsLeft(view)]
  })
  // One strip begins the first renewal and leaves two missing, the second leaves one, the third
  // completes it. Three more at once use up the second renewal, and nothing is offered any more.
  expect(served).toEqual([
    [1, ['Produit 2'], [[codeine, 1]], [[strip, 2]], 2],
    [1, ['Produit 2'], [[codeine, 1]], [[strip, 1]], 2],
    [1, [], [[codeine, 1]], [], 1],
    [2, [], [], [], 0],
  ])

  const { id: both } = serve([[codeine, 2]], { renewals: 1 })
  serve([[strip, 1]], { parentId: both })
  const { items } = asUser(owner, () => new PrescriptionRenewals(db).renewalOf(both))
  const named = (renewed: typeof items) => renewed.map(({ bundle, quantity }) => [bundle.product.id, quantity])
  // Two boxes less one strip are one whole box and two strips, and that is how they are offered.
  expect(named(items)).toEqual([
    [codeine, 1],
    [strip, 2],
  ])

  // Of the last box, two strips are there.
  for (const [id, left] of [
    [codeine, 0],
    [strip, 2],
  ] as const)
    new StockRepository(db).setStockTo(id, owner, left)
  const rest = asUser(owner, () => new PrescriptionRenewals(db).renewalOf(both))
  // No box is left, so the whole one can't be offered; the two strips still are, and what lacks is
  // reported by its name on the prescription.
  expect([named(rest.items), rest.unavailable]).toEqual([[[strip, 2]], ['Produit 2', 'Produit 2']])
})

/** "2+1" boxes, of these medicines; "2+1=2" says that they are two renewals, which is asked unless they are the rest. */
function renew(parentId: number, ids: number[], text: string) {
  // Without "=", no question is expected and no answer is sent along.
  const [boxes, times] = text.split('=')
  const items = boxes!
    .split('+')
    .map((quantity, index): [number, number] => [ids[index]!, Number(quantity)])
    .filter(([, quantity]) => quantity > 0)
  // "=0" says beforehand that the boxes are the rest of an earlier renewal, so the question
  // mustn't come up.
  const rest = times === '0' ? { times: 0, most: 0 } : undefined
  const asked = question(cart(items, { prescription: { ...draft, parentId, renewed: rest } }), owner)
  // The text is passed as the message, so that a failure tells which sale of the row it was.
  expect(asked?.kind, text).toBe(rest || times === undefined ? undefined : 'renewals')
  // "most" is taken over from the question, so the answer fits the state it was given for.
  const answer = asked?.kind === 'renewals' ? { times: Number(times), most: asked.most } : rest
  serve(items, { parentId, renewed: answer })
}

// Each word of the second column is a sale, and each of the third tells how often both medicines
// have been renewed after it. In the first row, one renewal, then two, then one that isn't asked
// add up to 1+1, 3+3 and 4+4.
test.each([
  ['a month that was first served in part', '2+1=1 2+2=2 2+1', '1+1 3+3 4+4'],
  ['its rest, fetched later, and two boxes a month from then on', '1+0=0 2+1=1 2+1=1 2+1=1 2+1', '0+0 1+1 2+2 3+3 4+4'],
  ['a medicine that was skipped, and one that the next renewal lacked', '1+0 0+1 1+0=0 1+1', '1+0 1+1 2+1 3+2'],
  ['the rest of the last one', '1+1 1+1 1+1 1+1 1+0=0', '1+1 2+2 3+3 4+4 4+4'],
  ['two months, the other medicine fetched later', '2+1=2 0+1', '2+1 2+2'],
  ['two months, the other one left out', '1+1 2+0=2 0+2', '1+1 3+1 3+3'],
  ['what a renewal went without, with the next', '1+0 1+2 1+1', '1+0 2+2 3+3'],
])('only the pharmacist knows how many renewals more boxes are: %s', (_, renewals, expected) => {
  const ids = [codeine, addMedicine('Amlodipine', 'list1')]
  for (const id of ids) new StockRepository(db).setStockTo(id, owner, 20)
  const { id: parentId } = serve(
    ids.map(id => [id, 1]),
    { renewals: 4 },
  )
  // The sales depend on one another, so they have to run in this order against the same
  // prescription.
  const times = renewals.split(' ').map(text => {
    renew(parentId, ids, text)
    const view = new PrescriptionsRepository(db).view(parentId)!
    expect(new PrescriptionsRepository(db).countRenewable()).toBe(isRenewable(view) ? 1 : 0)
    return view.items.map(item => item.timesRenewed).join('+')
  })
  expect(times.join(' ')).toBe(expected)
})

test('two months that are served at first use up a renewal, and the next one is for one month', () => {
  const syrup = addMedicine('Sirop', 'list1')
  for (const id of [codeine, syrup]) new StockRepository(db).setStockTo(id, owner, 20)
  const boxes: [number, number][] = [
    [codeine, 4],
    [syrup, 1],
  ]
  // Four boxes for two months make two a month, and the second month counts as the first of two
  // renewals.
  const { id } = serve(boxes, { renewals: 2, renewed: { times: 2, most: 2 } })
  const state = () => {
    const { items } = asUser(owner, () => new PrescriptionRenewals(db).renewalOf(id))
    const view = new PrescriptionsRepository(db).view(id)!
    expect(new PrescriptionsRepository(db).countRenewable()).toBe(1)
    return [view.renewalsServed, ...items.map(({ quantity }) => quantity)]
  }
  // One renewal is served, and the next offers two boxes of codeine and one syrup.
  expect(state()).toEqual([1, 2, 1])
  serve([[codeine, 2]], { parentId: id })
  // Codeine is used up with these two boxes; only the syrup is still offered.
  expect(state()).toEqual([2, 1])
  // A month of it was brought back.
  const { saleItemId } = new PrescriptionsRepository(db).view(id)!.items[0]!
  const line = { returnId: 1, saleItemId: saleItemId!, productId: codeine, productName: 'Codéine', quantity: 2 }
  db.insert(ReturnItemsTable, { ...line, unitPrice: 0, subtotal: 0, total: 0 })
  // Without the month brought back, the state is again what it was after the first sale.
  expect(state()).toEqual([1, 2, 1])
})

test('a generic counts for its own strength, by its boxes and strips; a strength that wasn’t prescribed for all', () => {
  // 1 g and 1000 mg are one strength in two spellings, while 250 mg matches nothing that is
  // prescribed.
  const [strong, generic, weak, other] = ['1 g', '1000 mg', '500 mg', '250 mg'].map(dosage => {
    const id = addMedicine(`Losartan ${dosage}`, 'list1', 'Losartan', { dosage, form: 'Comprimé' })
    new StockRepository(db).setStockTo(id, owner, 9)
    return id
  }) as [number, number, number, number]
  // Two strips make a box of the generic.
  const unit = { parentId: generic, label: 'Plaquette', factor: 2, price: 50, barcode: '' }
  const strip = asUser(owner, () => new PackService(db).createSaleUnit(unit))
  const prescribed: [number, number][] = [
    [strong, 2],
    [weak, 1],
  ]
  const { id: parentId } = serve(prescribed, { renewals: 3 })
  const renewed = [generic, strip, strip, other].map(id => {
    serve([[id, 1]], { parentId })
    return new PrescriptionsRepository(db).view(parentId)!.items.map(item => item.timesRenewed)
  })
  // One box of two is half a renewal, and each strip, half a box, adds a quarter: 0.5, 0.75, 1.
  // The box of 250 mg then counts as a whole renewal for both medicines, the 500 mg that had none
  // included.
  expect(renewed).toEqual([
    [0.5, 0],
    [0.75, 0],
    [1, 0],
    [2, 1],
  ])
})

// The third column gives a dosage for the second medicine only. Each sale is written as boxes of
// the three, and each state as renewals served, then the boxes still offered of the two that were
// prescribed. In the first row, two boxes of the generic stand for one of each, so three such
// sales use up all three renewals.
test.each([
  ['the generic for the last box of the brand', '5 mg', '0+2 0+2 0+2', '1:1+1 2:1+1 3:0+0'],
  ['the rest of a month as the generic', '5 mg', '0+1 0+1 1+1 0+2', '1:1+1 1:1+1 2:1+1 3:0+0'],
  ['two months at once', '5 mg', '2+2=2 0+2', '2:1+1 3:0+0'],
  ['a third generic for both', '5 mg', '0+0+2 0+0+1 0+0+1 1+0+1', '1:1+1 2:1+1 2:1+1 3:0+0'],
  ['boxes to halve for the weaker ones', '2,5 mg', '2+0=1 1+1 2+0', '1:1+1 2:1+1 3:0+0'],
  ['two months of the weaker one later', '2,5 mg', '1+0 1+0 0+2 1+1', '1:1+1 2:1+1 2:1+1 3:0+0'],
  ['two months at once, of the weaker one later', '2,5 mg', '2+0=2 0+2 1+1', '2:1+1 2:1+1 3:0+0'],
  ['the stronger one for all that is left', '2,5 mg', '1+0 1+0 1+0 1+0 2+0', '1:1+1 2:1+1 3:0+1 3:0+1 3:0+0'],
])('two of one molecule are renewed three times, whichever is served: %s', (_, dosage, renewed, expected) => {
  const ids = ['5 mg', dosage, '5 mg'].map((strength, index) => {
    const id = addMedicine(`Bisoprolol ${index}`, 'list1', 'Bisoprolol', { dosage: strength, form: 'Comprimé' })
    new StockRepository(db).setStockTo(id, owner, 20)
    return id
  })
  // Only the first two are prescribed; the third is a generic that can be served in place of them.
  const { id: parentId } = serve(
    ids.slice(0, 2).map(id => [id, 1]),
    { renewals: 3 },
  )
  const prescriptions = new PrescriptionsRepository(db)
  const states = renewed.split(' ').map(text => {
    renew(parentId, ids, text)
    const view = prescriptions.view(parentId)!
    expect(prescriptions.countRenewable()).toBe(isRenewable(view) ? 1 : 0)
    const { items } = asUser(owner, () => new PrescriptionRenewals(db).renewalOf(parentId))
    // What isn't offered counts as 0, so that each state has two numbers.
    const offered = ids.slice(0, 2).map(id => items.find(({ bundle }) => bundle.product.id === id)?.quantity ?? 0)
    return `${view.renewalsServed}:${offered.join('+')}`
  })
  expect(states.join(' ')).toBe(expected)
})

// The numbers are the tablets in a box of two strips, those fetched, and the unit and quantity
// offered for the rest. Of 16, 8 fetched leave one whole strip; 4 fetched leave 12, which is no
// whole number of strips of 8 and is offered by the tablet; of 28, 23 fetched leave 5.
test.each([
  [16, 8, 'Plaquette', 1],
  [16, 4, 'Comprimé', 12],
  [28, 23, 'Comprimé', 5],
])('of two strips with %i tablets, %i fetched, the rest is offered by the %s: %i', (tablets, fetched, unit, left) => {
  new StockRepository(db).setStockTo(codeine, owner, 9)
  // Returns the id of the new unit, so the strip can at once be the parent of the tablet.
  const sellBy = (parentId: number, label: string, factor: number) =>
    asUser(owner, () => new PackService(db).createSaleUnit({ parentId, label, factor, price: 50, barcode: '' }))
  // The factor counts within the parent: 2 strips to a box, and half of the box's tablets to a
  // strip.
  const tablet = sellBy(sellBy(codeine, 'Plaquette', 2), 'Comprimé', tablets / 2)
  const { id: parentId } = serve([[codeine, 1]], { renewals: 1 })
  serve([[tablet, fetched]], { parentId })
  const { items } = asUser(owner, () => new PrescriptionRenewals(db).renewalOf(parentId))
  expect(items.map(({ bundle, quantity }) => [bundle.product.name, quantity])).toEqual([[`Codéine · ${unit}`, left]])
})
