/*
 * Pins down the rules of a reception without a database: what keeps it from being recorded, which
 * figures are asked about, and how costs average. The first tables start from one valid reception
 * or line and change a little of it. The last one takes a delivery away after the fact and expects
 * the cost that the other goods would have given.
 */
import { expect, test } from 'vitest'
import { formatMoney } from '../common/format'
import { averageCost, correctCosts, firstProblem, type Reception, unusualFigure } from './Reception'

const box = { name: 'Doliprane', allowDecimals: false, tracksBatches: true, isDeleted: false }
const line = { productId: 1, quantity: 2, unitCost: 900, batchNumber: '', expiryDate: new Date() }
const reception: Reception = {
  supplierId: 3,
  invoiceNumber: '',
  notes: '',
  lines: [line],
  payment: 'all',
  partPaid: 0,
  paymentMethodId: 1,
  paymentReference: '',
  cashRegisterId: null,
  updateCostPrice: true,
}
const withLine = (edit: Partial<typeof line | { unitCost: null }>) => ({ lines: [{ ...line, ...edit } as typeof line] })

// The valid reception totals 2 × 900 = 1800, hence the maximum in the case of 2000. Goods that
// cost 0 need no payment method, as nothing is paid.
test.each<[string | undefined, Partial<Reception>]>([
  ['Ajoutez au moins un article reçu', { lines: [] }],
  ["Quantité manquante pour Doliprane : retirez la ligne si l'article n'est pas venu", withLine({ quantity: 0 })],
  ['Quantité entière uniquement pour Doliprane', withLine({ quantity: 1.5 })],
  ['Date de péremption manquante pour Doliprane', withLine({ expiryDate: undefined })],
  ["Prix d'achat manquant pour Doliprane", withLine({ unitCost: null })],
  ['Saisissez le montant payé (ou choisissez « À crédit »)', { payment: 'partial' }],
  [`Acompte : maximum ${formatMoney(1800)} (total de la réception)`, { payment: 'partial', partPaid: 2000 }],
  ['Choisissez le moyen de paiement', { paymentMethodId: null }],
  // Nobody can be owed anything: all of it is paid.
  ['Choisissez le moyen de paiement', { supplierId: null, payment: 'credit', paymentMethodId: null }],
  [undefined, { payment: 'credit', paymentMethodId: null }],
  [undefined, { ...withLine({ unitCost: 0 }), paymentMethodId: null }],
])('%s', (problem, changes) => {
  expect(firstProblem({ ...reception, ...changes }, () => box)).toBe(problem)
})

test('a cost is the average of what is there and what comes; an empty shelf takes the new one', () => {
  // (10 × 100 + 5 × 130) / 15 = 110, and free goods pull the cost down: (3 × 100 + 0) / 4 = 75.
  expect([averageCost(100, 10, 5, 130), averageCost(100, 3, 1, 0), averageCost(100, 0, 5, 0)]).toEqual([110, 75, 0])
})

test.each([
  [{ unitCost: 9000 }, true],
  [{ unitCost: 90 }, true],
  [{ quantity: 120 }, true],
  [{ unitCost: 1800, quantity: 40 }, false],
  [{ unitCost: 0 }, false],
])('%o is asked about before it is recorded: %s', (changes, isAsked) => {
  const figure = unusualFigure({ ...line, ...changes }, { cost: 900, most: 12 })
  expect(figure !== undefined).toBe(isAsked)
  expect(unusualFigure({ ...line, ...changes }, { cost: 0, most: 0 }), 'a new product').toBeUndefined()
})

const wrong = {
  purchaseId: 1,
  previousCost: 100,
  costAfter: 0,
  stockBefore: 10,
  quantity: 10,
  unitCost: 300,
  isCounted: false,
}
const later = { ...wrong, purchaseId: 2, previousCost: 200, stockBefore: 20, unitCost: 110 }
// With both deliveries the cost went from 100 to 200, then to (20 × 200 + 10 × 110) / 30 = 170.
// Without the first, the second finds 10 at 100 and gives (10 × 100 + 10 × 110) / 20 = 105. A cost
// of 150 instead of 170 counts as set by hand, and stays.
test.each([
  ['nothing has come since', [wrong], 200, 100],
  ['its price was left out', [wrong], 100, 100],
  ['it named the article twice', [wrong, { ...later, purchaseId: 1 }], 170, 100],
  ['others have come since', [wrong, later], 170, 105],
  ['somebody has set the price since', [wrong, later], 150, 150],
  ['somebody had set the price before others came', [wrong, { ...later, previousCost: 110 }], 110, 110],
])('the purchase price without a delivery: %s', (_, received, costNow, cost) => {
  const never = {
    more: -10 * received.filter(({ purchaseId }) => purchaseId === 1).length,
    cost: 100,
    updatesCost: true,
  }
  // The 0 in the samples is replaced: a line ends at the cost that the next one found, the last at
  // the current one.
  const lines = received.map((line, index) => ({
    ...line,
    costAfter: received[index + 1]?.previousCost ?? costNow,
  }))
  expect(correctCosts(lines, never).cost).toBe(cost)
})
