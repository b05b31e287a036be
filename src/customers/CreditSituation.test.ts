/*
 * Runs `creditReasons` on ceilings, debts and late credits, and compares its messages word for
 * word and in order.
 */
import { expect, test } from 'vitest'
import type { Customer } from '../data/db/tables'
import { type CreditSituation, creditReasons } from './CreditSituation'

const overdue = { overdueCount: 2, overdueAmount: 7500, maxDaysLate: 12 }
const isOverdue = '2 crédit(s) échu(s) non réglé(s) : 7 500 FCFA, en retard de 12 jour(s).'
const isForbidden = "Awa n'a pas droit au crédit (plafond à 0)."

// A debt of 10 000.5 still passes a ceiling of 10 000, within the tolerance; 10 501 doesn't. A
// ceiling of 0 gives its own message instead of the exceeded one, and overdue credits add theirs
// after it.
test.each<[creditLimit: number | null, owed: number, amount: number, late: Partial<CreditSituation>, string[]]>([
  [null, 900_000, 1, {}, []],
  [10_000, 9000, 1000.5, {}, []],
  [
    10_000,
    9000,
    1501,
    {},
    ['Plafond dépassé : Awa doit déjà 9 000 FCFA, avec ce crédit 10 501 FCFA pour un plafond de 10 000 FCFA.'],
  ],
  [0, 0, 0, overdue, [isForbidden, isOverdue]],
  [null, 7500, 1, overdue, [isOverdue]],
])('with a ceiling of %s and %s owed, %s more', (creditLimit, owed, amount, late, reasons) => {
  const customer = { name: 'Awa', creditLimit } as Customer
  const none = { overdueCount: 0, overdueAmount: 0, maxDaysLate: 0, nextDueDate: null }
  // `formatMoney` may group digits with narrow no-break spaces, while the expected texts have
  // plain ones.
  const plain = creditReasons({ customer, owed, ...none, ...late }, amount).map(text => text.replace(/\u202f/g, ' '))
  expect(plain).toEqual(reasons)
})
