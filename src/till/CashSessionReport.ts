import { amountTolerance } from '../common/amounts'
import type { CashMovement, CashRegister, PaymentMethod } from '../data/db/tables'

/** What was sold in a till session, and how that was paid. */
export interface SessionSales {
  salesCount: number
  salesTotal: number
  discountTotal: number
  /** Amounts as they were handed over, change included, in the order in which each method was first used. */
  paymentsByMethodId: Map<number, number>
  changeGiven: number
  /** The part of the change that was given as vouchers: its money stays in the drawer. */
  voucherChange: number
}

/** What is on record of one till session. */
export interface SessionRecords extends SessionSales {
  register: CashRegister
  /** None when the account no longer exists. */
  userName?: string
  paymentMethods: PaymentMethods
  cancelledCount: number
  cancelledTotal: number
  /** The customers keep the vouchers of cancelled sales, and the drawer their money. */
  cancelledVoucherChange: number
  creditCollectedByMethodId: Map<number, number>
  refundCount: number
  refundTotal: number
  /** By the means of the sale; older reports don't say it. */
  refundedOtherwise?: { name: string; amount: number }[]
  movements: CashMovement[]
}

/** By id, those no longer in use too. */
export type PaymentMethods = Map<number, PaymentMethod>

export type CashSessionReport = SessionRecords & ReturnType<typeof sessionFigures>

const mobileMoney = ['orange-money', 'mtn-momo', 'wave', 'moov-money']

export function salesFigures(sales: SessionSales, paymentMethods: PaymentMethods) {
  const { salesTotal, paymentsByMethodId, changeGiven, voucherChange } = sales
  const paidWith = (slugs: string[]) =>
    sumOf(paymentsByMethodId, id => slugs.includes(paymentMethods.get(id)?.slug ?? ''))
  const cashChange = changeGiven - voucherChange
  const unpaid = salesTotal - (sumOf(paymentsByMethodId) - changeGiven)
  return {
    cashChange,
    cashSales: sumOf(paymentsByMethodId, isCashAmong(paymentMethods)) - cashChange,
    creditSold: unpaid > amountTolerance ? unpaid : 0,
    cardTotal: paidWith(['carte-bancaire']),
    mobileMoneyTotal: paidWith(mobileMoney),
  }
}

export function sessionFigures(session: SessionRecords) {
  const { register, paymentMethods, creditCollectedByMethodId, movements } = session
  const moved = (type: CashMovement['type']) =>
    movements.reduce((sum, movement) => (movement.type === type ? sum + movement.amount : sum), 0)

  const ofSales = salesFigures(session, paymentMethods)
  const creditCollectedCash = sumOf(creditCollectedByMethodId, isCashAmong(paymentMethods))
  const [cashIn, cashOut] = [moved('in'), moved('out')]
  return {
    ...ofSales,
    creditCollectedCash,
    creditCollectedOther: sumOf(creditCollectedByMethodId) - creditCollectedCash,
    cashIn,
    cashOut,
    /** What the drawer should hold; once the session is closed, what it should have held then. */
    expectedCash:
      (register.status === 'closed' ? register.expectedAmount : null) ??
      register.openingAmount +
        ofSales.cashSales +
        session.cancelledVoucherChange +
        creditCollectedCash -
        session.refundTotal +
        cashIn -
        cashOut,
    paymentsByMethod: paymentsByMethod(session, ofSales.cashChange),
  }
}

/** For the session's own sales, and for others that were paid in it. */
export function takenBy(method: string, session: SessionRecords): number {
  const isMeant = (id: number) => session.paymentMethods.get(id)?.name === method
  return sumOf(session.paymentsByMethodId, isMeant) + sumOf(session.creditCollectedByMethodId, isMeant)
}

const isCashAmong = (paymentMethods: PaymentMethods) => (id: number) => paymentMethods.get(id)?.isCash ?? false

/** By name, without what the customers were handed back in cash. */
function paymentsByMethod({ paymentMethods, paymentsByMethodId }: SessionRecords, cashChange: number) {
  const lines: { name: string; amount: number }[] = []
  let toDeduct = Math.max(0, cashChange)
  for (const [id, paid] of paymentsByMethodId) {
    const method = paymentMethods.get(id)
    if (!method) continue
    const amount = method.isCash ? paid - toDeduct : paid
    if (method.isCash) toDeduct = 0
    if (amount !== 0) lines.push({ name: method.name, amount })
  }
  return lines
}

function sumOf(amounts: Map<number, number>, isCounted: (id: number) => boolean = () => true): number {
  let sum = 0
  for (const [id, amount] of amounts) if (isCounted(id)) sum += amount
  return sum
}
