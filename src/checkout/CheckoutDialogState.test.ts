/*
 * Checks the rules by which a sale is paid: what is still missing, which references are needed,
 * and what cash, transfers, vouchers and credit notes may each cover. Each test builds a dialog
 * state with `paying` and hands it to the functions that derive sums, messages and payments from
 * it. Where a sum moves to another method, the changes returned are spread over the state to get
 * the next one.
 */
import { expect, test } from 'vitest'
import { emptyCart } from '../cart/Cart'
import type { PaymentMethod } from '../data/db/tables'
import {
  amountToCollect,
  type CheckoutDialogState,
  changeVoucherAmount,
  creditNoteUsed,
  paymentInputs,
  quickCashAmounts,
  remaining,
  sumTakenAlong,
  validationMessage,
} from './CheckoutDialogState'

const [cash, wave, orange, voucher] = [1, 2, 3, 4]
const method = (id: number, name: string, values: Partial<PaymentMethod> = {}) =>
  ({ id, name, slug: name, isCash: false, requiresReference: false, ...values }) as PaymentMethod
/**
 * Their order matters: messages name methods in it, and a test below takes the first three by
 * position.
 */
const methods = [
  method(cash, 'Espèces', { isCash: true }),
  method(wave, 'Wave', { requiresReference: true }),
  method(orange, 'Orange Money', { requiresReference: true }),
  method(voucher, 'Olvex', { slug: 'olvex-monnaie' }),
]

/**
 * A state in which the customer owes `due`, with `amounts` as pairs of method id and sum. `values`
 * comes last, so a test can replace any default.
 */
function paying(due: number, amounts: [number, number][], values: Partial<CheckoutDialogState> = {}) {
  // The insurer's 700 is added to the price, so that exactly `due` is left for the customer.
  const line = { productId: 1, productName: 'Sirop', quantity: 1, unitPrice: due + 700, taxRate: 0 }
  const items = [{ ...line, sentQuantity: 0, allowDecimals: false, priceTypeId: 1, priceTypeName: 'Détail' }]
  const cart = { ...emptyCart('cart'), items }
  const nothing = { creditNote: 0, references: new Map(), paidInVouchers: 0, chosenVoucherAmount: 0, voucherMax: 0 }
  return { cart, insurerShare: 700, methods, amounts: new Map(amounts), ...nothing, ...values }
}
const withCustomer = (state: CheckoutDialogState) => ({ ...state, cart: { ...state.cart, customerId: 5 } })

test('what is missing is said, unless it goes to a customer’s account', () => {
  expect(validationMessage(paying(10_000, []))).toBe('Saisissez le montant reçu')
  const partly = paying(10_000, [[cash, 6000]])
  // The thousands are set apart by a narrow no-break space, written as an escape because it can't
  // be told from a plain one.
  expect(validationMessage(partly)).toBe(
    'Il manque 4\u202f000 FCFA (ou choisissez un client pour un paiement à crédit)',
  )
  // A customer makes the debt acceptable without making it smaller: 4000 still remains.
  expect([validationMessage(withCustomer(partly)), remaining(partly)]).toEqual([undefined, 4000])
  expect(validationMessage(paying(0, []))).toBeUndefined()
})

test('every payment that needs a reference gets one, kept as typed', () => {
  // Entered in the opposite order to the list of methods: the message follows that list, the
  // payments follow the entries.
  const amounts: [number, number][] = [
    [orange, 400],
    [wave, 600],
  ]
  // Blanks don't count as a reference, so both methods are named in the message.
  const references = new Map([[wave, '  ']])
  expect(validationMessage(paying(1000, amounts, { references }))).toBe(
    'Saisissez la référence de la transaction Wave, Orange Money',
  )
  const named = paying(1000, amounts, {
    references: new Map([
      [wave, ' W1'],
      [orange, 'O2'],
    ]),
  })
  expect(validationMessage(named)).toBeUndefined()
  expect(paymentInputs(named)).toEqual([
    { paymentMethodId: orange, amount: 400, reference: 'O2' },
    { paymentMethodId: wave, amount: 600, reference: ' W1' },
  ])
})

const tooMuchInVouchers = 'La monnaie Olvex ne peut pas dépasser le reste à payer'
// With 3000 due, only cash may exceed it. Vouchers of 2000 with 2000 in cash are fine, as the 1000
// of change comes from the cash; vouchers of 5000 aren't, even with cash beside them. Vouchers
// already paid before may exceed what is due, but then nothing is left for a transfer to pay.
test.each<[[number, number][], paidInVouchers: number, message: string | undefined]>([
  [[[wave, 3001]], 0, 'Le montant payé par Wave ne peut pas dépasser le reste à payer'],
  [[[voucher, 5000]], 0, tooMuchInVouchers],
  [
    [
      [voucher, 5000],
      [cash, 1000],
    ],
    0,
    tooMuchInVouchers,
  ],
  [
    [
      [voucher, 2000],
      [cash, 2000],
    ],
    0,
    undefined,
  ],
  [[[voucher, 5000]], 5000, undefined],
  [
    [
      [voucher, 5000],
      [wave, 500],
    ],
    5000,
    'Le montant payé par Wave ne peut pas dépasser le reste à payer',
  ],
])(
  'nobody gets back more than the cash that came in: %j, of which %d was paid in vouchers before',
  (amounts, paidInVouchers, message) => {
    expect(validationMessage(paying(3000, amounts, { paidInVouchers }))).toBe(message)
  },
)

type Amounts = [number, number][]
const none: Amounts = []
// Change isn't taken along: 5000 in cash for 3000 due becomes a transfer of 3000, or of 2000
// beside another 1000. A cash part of 2000 on its own stays where it is, but moves when it
// completes vouchers already paid.
test.each<[string, Amounts, paidInVouchers: number, from: number, to: number, after: Amounts]>([
  ['a sum that covers everything, as what is due', [[cash, 5000]], 0, cash, wave, [[wave, 3000]]],
  ['no part', [[cash, 2000]], 0, cash, wave, [[cash, 2000]]],
  ['nothing where nothing is due', none, 0, cash, wave, none],
  ['not what was paid in vouchers', [[voucher, 3000]], 3000, voucher, cash, [[voucher, 3000]]],
  [
    'what completes them',
    [
      [voucher, 1000],
      [cash, 2000],
    ],
    1000,
    cash,
    wave,
    [
      [voucher, 1000],
      [wave, 2000],
    ],
  ],
  [
    'no more than is due beside another part',
    [
      [wave, 1000],
      [cash, 3000],
    ],
    0,
    cash,
    orange,
    [
      [wave, 1000],
      [orange, 2000],
    ],
  ],
])('who would rather pay in another way takes along %s', (_, amounts, paidInVouchers, from, to, after) => {
  const state = paying(3000, amounts, { paidInVouchers })
  const methodOf = (id: number) => methods.find(method => method.id === id)!
  // Without a result nothing moves, so the amounts are expected as they were.
  expect([...(sumTakenAlong(state, methodOf(from), methodOf(to))?.amounts ?? amounts)]).toEqual(after)
})

test('a reference goes along to a method that takes one, and is never dropped in silence', () => {
  const state = paying(3000, [[wave, 3000]], { references: new Map([[wave, 'W1']]) })
  const [inCash, byWave, byOrange] = methods as [PaymentMethod, PaymentMethod, PaymentMethod]
  const later = { ...state, ...sumTakenAlong(state, byWave, byOrange) }
  expect(paymentInputs(later)).toEqual([{ paymentMethodId: orange, amount: 3000, reference: 'W1' }])
  expect(validationMessage(later)).toBeUndefined()
  // Cash has no place for a reference. W1 stays with the method that the sum has left, and the
  // message asks for an amount there or for its removal.
  expect(validationMessage({ ...later, ...sumTakenAlong(later, byOrange, inCash) })).toBe(
    'Saisissez le montant payé par Orange Money, ou retirez sa référence',
  )
})

// Of 4700, a note of 1500 leaves 3200 to collect, so 5000 in cash brings 1800 of change, shown as
// -1800. Transfers and vouchers go before the note: after 4000 in vouchers only 700 of it is used,
// and the 500 in cash goes back.
test.each<[string, Amounts, creditNote: number, due: number, used: number, left: number]>([
  ['leaves less to pay', [], 1500, 3200, 1500, 3200],
  ['goes before a banknote, which brings the more change', [[cash, 5000]], 1500, 3200, 1500, -1800],
  ['leaves a debt for what neither pays', [[cash, 2000]], 1500, 3200, 1500, 1200],
  ['completes a transfer', [[wave, 3200]], 1500, 3200, 1500, 0],
  ['is kept where a transfer has paid all', [[wave, 4700]], 1500, 4700, 0, 0],
  ['pays no more than is due', [], 8000, 0, 4700, 0],
  [
    'pays what is left beside a part in vouchers',
    [
      [voucher, 4000],
      [cash, 500],
    ],
    1500,
    4000,
    700,
    -500,
  ],
])('a credit note %s', (_, amounts, creditNote, due, used, left) => {
  // Every method gets a reference and the state a customer, so that neither a missing reference
  // nor a debt can cause a message here.
  const state = paying(4700, amounts, { creditNote, references: new Map(amounts.map(([id]) => [id, 'R1'])) })
  expect([amountToCollect(state), creditNoteUsed(state), remaining(state)]).toEqual([due, used, left])
  expect(validationMessage(withCustomer(state))).toBeUndefined()
})

// 5000 for 3200 leaves 1800 of change. A voucher above its maximum or above the change isn't cut
// down but left out, as with 600 and 1900. A transfer gives no change to turn into one.
test.each([
  [500, 500, cash, 500],
  [600, 500, cash, 0],
  [500, 500, wave, 0],
  [500, 0, cash, 0],
  [1900, 5000, cash, 0],
])('of the change, %d chosen as a voucher of at most %d, paid by %d: %d', (chosen, voucherMax, paidBy, given) => {
  const state = paying(3200, [[paidBy, 5000]], { chosenVoucherAmount: chosen, voucherMax })
  expect(changeVoucherAmount(state)).toBe(given)
})

// Each sum offered is above what is due: for exactly 10 000 the first is 20 000, while 4999 starts
// at 5000. With nothing due there is nothing to offer.
test.each([
  [3700, [4000, 5000, 10_000]],
  [12_300, [13_000, 14_000, 15_000]],
  [10_000, [20_000]],
  [4999, [5000, 6000, 10_000]],
  [5000, [6000, 10_000, 20_000]],
  [0, []],
])('for %d, customers hand over %j', (due, sums) => {
  expect(quickCashAmounts(due)).toEqual(sums)
})
