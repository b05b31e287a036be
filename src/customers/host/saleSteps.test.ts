/*
 * Runs the credit and insurance steps of a sale through SaleCalls on a fresh test database. The
 * tests ask openQuestion what still stands in the way, answer it, and ask again until it gives
 * undefined. The insurance test then records the sale and reads back the stored coverages. Both
 * work on the same cart, whose total of 4,000 has to agree with what the tender says was shown.
 */
import { eq } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { giveApproval } from '../../auth/host/approvals'
import { type Cart, type CartLine, emptyCart } from '../../cart/Cart'
import { coverFromDatabase } from '../../cart/host/coverFromDatabase'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import type { Tender } from '../../checkout/Tender'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Secret } from '../../data/db/Secret'
import {
  CustomersTable,
  InsurersTable,
  PatientInsurancesTable,
  RolesTable,
  SaleCoverageItemsTable,
  SaleCoveragesTable,
  SaleItemsTable,
  UsersTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import type { PrescriptionDraft } from '../../pharmacy/PrescriptionDraft'
import { CoverageStep } from './CoverageStep'
import { CreditStep } from './CreditStep'

let db: AppDatabase
let sales: SaleCalls
let customerId: number
let lines: CartLine[]

beforeEach(() => {
  db = testDatabase()
  sales = new SaleCalls(db, coverFromDatabase(db), [new CreditStep(db), new CoverageStep(db)])
  // The limit of 1,000 lies below the credit of 1,500 asked for in the first test, which brings up
  // the reason about the ceiling.
  customerId = db.insert(CustomersTable, { code: 'C', name: 'Awa', creditLimit: 1000 })
  const products = new ProductRepository(db)
  // Two lines of 2 × 1,000 make the 4,000. Stock is not tracked, so none has to be set up.
  lines = ['GARDE', 'SIROP'].map(sku => {
    const productId = products.insertProduct({ name: sku, sku, trackStock: false })
    const priced = { unitPrice: 1000, taxRate: 0, quantity: 2, sentQuantity: 0, allowDecimals: false }
    return { productId, productName: sku, sku, ...priced, priceTypeId: 1, priceTypeName: 'Détail' }
  })
})

const cart = (values: Partial<Cart> = {}): Cart => ({
  ...emptyCart('cart'),
  customerId,
  customerName: 'Awa',
  items: lines,
  ...values,
})
/**
 * What the payment and the insurers' share leave of the 4,000 becomes credit: 2,500 paid with no
 * insurer leaves 1,500.
 */
const tender = (paid: number, insurerShare = 0, acceptedCredit?: string): Tender => ({
  payments: [{ paymentMethodId: 1, amount: paid, reference: null }],
  shown: { total: 4000, insurerShare },
  changeVoucher: 0,
  acceptedCredit,
})
const asUser = <T>(userId: number, work: () => T) => runForPage({ id: 'p', userId }, work, 'cart')

test('a credit takes a right, a look at the risk, and a right for that', () => {
  const seller = db.select().from(RolesTable).where(eq(RolesTable.slug, 'vendeur')).get()!
  const userId = db.insert(UsersTable, { name: 'Koffi', email: 'k@k.k', password: new Secret('x'), roleId: seller.id })
  // The sale stays the same from one call to the next unless `changes` says otherwise, so a
  // different answer comes from the approvals given or the risk accepted.
  const ask = (acceptedCredit?: string, changes?: Partial<Cart>) =>
    asUser(userId, () => sales.openQuestion(cart(changes), tender(2500, 0, acceptedCredit)))
  // An approval is given for one right, one cart with its customer, and one amount.
  const approve = (right: 'pos.credit_sale' | 'credits.override') =>
    giveApproval(db, userId, right, 1, { key: `cart ${customerId}`, amount: 1500 })

  expect(ask()).toMatchObject({ right: 'pos.credit_sale', action: 'Crédit de 1\u202f500 FCFA pour Awa', amount: 1500 })
  approve('pos.credit_sale')
  // The approval given for Awa must not serve Fanta: the key holds the customer's id, so the same
  // right is asked for again.
  const other = { customerId: db.insert(CustomersTable, { code: 'F', name: 'Fanta' }), customerName: 'Fanta' }
  expect(ask(undefined, other)).toMatchObject({ right: 'pos.credit_sale', key: `cart ${other.customerId}` })
  const question = ask()
  expect(question).toMatchObject({ kind: 'credit', reasons: [expect.stringContaining('Plafond dépassé')] })
  // The risk is accepted by sending back the very reasons that were shown, joined by spaces.
  const risk = (question as { reasons: string[] }).reasons.join(' ')
  expect(ask(risk)).toMatchObject({
    right: 'credits.override',
    action: `Crédit de 1\u202f500 FCFA malgré : ${risk}`,
  })
  approve('credits.override')
  expect(ask(risk)).toBeUndefined()
})

test('an insured sale notes what each insurer owes, line by line, within what the year leaves', () => {
  // With a reference price of 900, the two syrups are covered on 1,800 and not on their price of
  // 2,000.
  new MedicineRepository(db).saveMedicine(lines[1]!.productId, {
    list: 'none',
    reimbursable: true,
    referencePrice: 900,
  })
  const [private1, closed] = [true, false].map(isActive =>
    db.insert(InsurersTable, {
      name: 'Assur',
      shortName: ' AS ',
      scope: 'all',
      usesReferencePrice: true,
      defaultRate: 80,
      isActive,
    }),
  )
  const insure = (values: Partial<typeof PatientInsurancesTable.$inferInsert>) =>
    db.insert(PatientInsurancesTable, { customerId, insurerId: private1!, memberNumber: 'M1', ...values })
  // Inserted before the main insurance yet expected second below, which shows that priority
  // decides and not the order of insertion.
  const complement = insure({ priority: 2, rate: 72.5, yearCeiling: 400 })
  // Valid until today at midnight: the last day still counts.
  const main = insure({ validUntil: new Date(new Date().setHours(0, 0, 0, 0)) })
  // None of these may cover anything: the first has an inactive insurer, the second has run out,
  // the third is itself inactive.
  const others = [
    insure({ insurerId: closed! }),
    insure({ validUntil: new Date(2020, 0, 1) }),
    insure({ isActive: false }),
  ]
  // Only the first row uses up this year's ceiling: 300 − 20 returned − 30 refused = 250, which
  // leaves 150 of the 400. The cancelled one and the one from 2020 must not count.
  const past = { saleId: 0, insurerId: 1, patientInsuranceId: complement, patientName: '', rate: 1, baseAmount: 1 }
  db.insert(SaleCoveragesTable, { ...past, amount: 300, returnedAmount: 20, rejectedAmount: 30 })
  db.insert(SaleCoveragesTable, { ...past, amount: 999, status: 'cancelled' })
  db.insert(SaleCoveragesTable, { ...past, amount: 999, createdAt: new Date(2020, 0, 1) })

  // The spaces around B7 must be trimmed away, and an empty voucher must be stored as null.
  const vouchers = new Map([complement, main, ...others].map(id => [id, id === main ? ' B7 ' : '']))
  const insured = cart({ coverage: { vouchers, excluded: new Set() } })
  // The main insurer owes 80% of 1,800, or 1,440. The complement takes 72.5% of the 560 left of
  // the syrups' price, or 406, cut to the 150 that remain for the year. Together they owe 1,590,
  // so a shown share of 1,500 is out of date, although 2,410 is the right sum to pay.
  expect(asUser(1, () => sales.openQuestion(insured, tender(2410, 1500)))).toMatchObject({ moved: 'insurerShare' })
  // Without the syrup no insurer owes anything, and the full 4,000 leaves no question open.
  const takenOut = cart({ coverage: { vouchers, excluded: new Set([lines[1]!.productId]) } })
  expect(asUser(1, () => sales.openQuestion(takenOut, tender(4000)))).toBeUndefined()
  const payer = db.insert(CustomersTable, { code: 'Y', name: 'Yao' })
  // Three people are kept apart: Yao pays and owes, Awa holds the insurance, and the child is the
  // patient named on the coverage.
  const owed = { ...insured, customerId: payer, customerName: 'Yao', patient: { id: customerId, name: 'Awa' } }
  // She is insured, her child is treated.
  const forChild = { ...owed, prescription: { patientName: 'Bébé' } as PrescriptionDraft }
  const { sale } = asUser(1, () => db.transaction(() => sales.record(forChild, tender(2000, 1590, 'read'))))
  // 4,000 − 1,590 − 2,000 = 410, owed by the payer and not by the insured.
  expect(sale).toMatchObject({ customerId: payer, dueAmount: 410 })

  const covers = db.select().from(SaleCoveragesTable).where(eq(SaleCoveragesTable.saleId, sale.id)).all()
  expect(covers).toMatchObject([
    {
      customerId,
      patientName: 'Bébé',
      holderName: 'Awa',
      memberNumber: 'M1',
      voucherNumber: 'B7',
      rate: 80,
      baseAmount: 1800,
      amount: 1440,
    },
    {
      patientInsuranceId: complement,
      voucherNumber: null,
      rate: 72.5,
      baseAmount: 560,
      amount: 150,
      status: 'pending',
    },
  ])
  const syrup = db.select().from(SaleItemsTable).where(eq(SaleItemsTable.productName, 'SIROP')).get()!
  // GARDE has no row here: both insurers' amounts fall on the syrup alone.
  expect(db.select().from(SaleCoverageItemsTable).all()).toMatchObject([
    { coverageId: covers[0]!.id, saleItemId: syrup.id, quantity: 2, amount: 1440 },
    { coverageId: covers[1]!.id, saleItemId: syrup.id, amount: 150 },
  ])
})
