import { type Cart, cartTotal } from '../cart/Cart'
import { amountTolerance, sum } from '../common/amounts'
import { formatMoney } from '../common/format'
import { roundHalfAway } from '../common/roundHalfAway'
import { spentOfCreditNote } from '../customers/CreditSituation'
import type { PaymentMethod } from '../data/db/tables'
import type { PaymentInput } from './Tender'

/** What the payment dialog reckons with: the cart of this moment, and what the cashier has entered. */
export interface CheckoutDialogState {
  cart: Cart
  insurerShare: number
  /** What the shop owes the customer. */
  creditNote: number
  methods: PaymentMethod[]
  /** By method, in the order in which they were entered; never 0. */
  amounts: Map<number, number>
  /** By method, as typed. */
  references: Map<number, string>
  /** What the customer has already paid through the voucher service: nobody can pay it again, or take it back. */
  paidInVouchers: number
  /** The part of the change that is to be given as a voucher. */
  chosenVoucherAmount: number
  /** The largest voucher that can be given; 0 while the voucher service isn't ready. */
  voucherMax: number
}

export const amountToCollect = (state: CheckoutDialogState) => customersShare(state) - creditNoteUsed(state)

const customersShare = ({ cart, insurerShare }: CheckoutDialogState) => cartTotal(cart) - insurerShare

export const creditNoteUsed = (state: CheckoutDialogState) =>
  spentOfCreditNote(state.creditNote, customersShare(state), amountPaid(state) - cashPaid(state))

export const amountPaid = ({ amounts }: CheckoutDialogState) => sum([...amounts.values()])

const cashPaid = ({ methods, amounts }: CheckoutDialogState) =>
  sum(methods.map(({ id, isCash }) => (isCash ? (amounts.get(id) ?? 0) : 0)))

/** Below zero when there is change to give. */
export const remaining = (state: CheckoutDialogState) => amountToCollect(state) - amountPaid(state)

export const changeDue = (state: CheckoutDialogState) => Math.max(0, -remaining(state))

/** What was chosen, as long as there is that much change. */
export const changeVoucherAmount = (state: CheckoutDialogState) =>
  state.chosenVoucherAmount <= mostInVoucher(state) ? state.chosenVoucherAmount : 0

/** A voucher takes the place of coins: there must be cash that the change is for. */
export const mostInVoucher = (state: CheckoutDialogState) =>
  cashPaid(state) > 0 ? Math.min(state.voucherMax, roundHalfAway(changeDue(state))) : 0

export const methodsMissingReference = ({ methods, amounts, references }: CheckoutDialogState) =>
  methods.filter(({ id, requiresReference }) => requiresReference && amounts.has(id) && !references.get(id)?.trim())

/** What was typed for a payment that hasn't come, or has gone. */
export const methodsMissingAmount = ({ methods, amounts, references }: CheckoutDialogState) =>
  methods.filter(({ id }) => !amounts.has(id) && references.get(id)?.trim())

type Amounts = CheckoutDialogState['amounts']

export function withAmount(amounts: Amounts, methodId: number, amount: number): Amounts {
  const changed = new Map(amounts)
  amount > 0 ? changed.set(methodId, amount) : changed.delete(methodId)
  return changed
}

/**
 * When the customer would rather pay in another way: a sum that covers everything goes along, as what is due, and so
 * does its reference. A part stays where it is, and what was paid in vouchers is paid. Nothing: none goes along.
 */
export function sumTakenAlong(state: CheckoutDialogState, from: PaymentMethod, to: PaymentMethod) {
  const { methods, amounts, references, paidInVouchers } = state
  const staying = from === voucherMethod(methods) ? paidInVouchers : 0
  const sum = (amounts.get(from.id) ?? 0) - staying
  const due = amountToCollect(state) - paidInVouchers
  if (from === to || due <= 0 || sum < due) return undefined
  const without = withAmount(amounts, from.id, staying)
  const left = remaining({ ...state, amounts: without })
  const taken = { amounts: withAmount(without, to.id, (amounts.get(to.id) ?? 0) + left), references }
  if (!to.requiresReference || references.get(to.id)) return taken
  const reference = references.get(from.id) ?? ''
  return { ...taken, references: new Map(references).set(from.id, '').set(to.id, reference) }
}

/** Why the sale can't be recorded yet; nothing when it can. */
export function validationMessage(state: CheckoutDialogState): string | undefined {
  const missing = remaining(state)
  if (missing > 0 && state.cart.customerId === undefined) return missingAmountText(amountPaid(state), missing)
  if (overpaid(state) > 0) return tooMuchText(state)
  const unnamed = methodsMissingReference(state)
  if (unnamed.length > 0) return `Saisissez la référence de la transaction ${namesOf(unnamed)}`
  const unpaid = methodsMissingAmount(state)
  if (unpaid.length > 0) return `Saisissez le montant payé par ${namesOf(unpaid)}, ou retirez sa référence`
}

const namesOf = (methods: PaymentMethod[]) => methods.map(({ name }) => name).join(', ')

/** Nobody gets back more cash than came in, unless the cart has become cheaper since it was paid in vouchers. */
export function overpaid(state: CheckoutDialogState): number {
  const mostChange = cashPaid(state) + Math.max(0, state.paidInVouchers - amountToCollect(state))
  const excess = changeDue(state) - mostChange
  return excess > amountTolerance ? excess : 0
}

function tooMuchText({ methods, amounts, paidInVouchers }: CheckoutDialogState): string {
  const vouchers = voucherMethod(methods)
  const isTooMuchInVouchers = vouchers && (amounts.get(vouchers.id) ?? 0) > paidInVouchers
  const others = methods.filter(method => !method.isCash && method !== vouchers && amounts.has(method.id))
  const what = isTooMuchInVouchers ? 'La monnaie Olvex' : `Le montant payé par ${namesOf(others)}`
  return `${what} ne peut pas dépasser le reste à payer`
}

export const voucherMethod = (methods: PaymentMethod[]) => methods.find(({ slug }) => slug === 'olvex-monnaie')

const missingAmountText = (paid: number, missing: number) =>
  paid > 0
    ? `Il manque ${formatMoney(missing)} (ou choisissez un client pour un paiement à crédit)`
    : 'Saisissez le montant reçu'

export const paymentInputs = ({ amounts, references }: CheckoutDialogState): PaymentInput[] =>
  [...amounts].map(([paymentMethodId, amount]) => ({
    paymentMethodId,
    amount,
    reference: references.get(paymentMethodId) ?? null,
  }))

/** What customers are likely to hand over for this amount: up to three round sums above it. */
export function quickCashAmounts(due: number): number[] {
  if (due <= 0) return []
  const notes = due < 5000 ? [500, 1000, 2000, 5000, 10_000] : [1000, 2000, 5000, 10_000, 20_000]
  const sums = new Set(notes.map(note => note * Math.ceil(due / note)))
  return [...sums]
    .filter(sum => sum > due)
    .sort((one, other) => one - other)
    .slice(0, 3)
}
