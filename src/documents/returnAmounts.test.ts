/*
 * Checks with worked sales what a return pays back and what insurers no longer pay. The first
 * tests cover discounts, debts, refusals and rounding by piece; the later ones cover ceilings,
 * where the insurers' part is worked out anew from what the customer keeps. The last test plays
 * several returns in a row and carries the state from one to the next, as single returns wouldn't
 * show whether the parts still add up.
 */
import { expect, test } from 'vitest'
import { sum } from '../common/amounts'
import type { SaleCoverageItem, SaleItem } from '../data/db/tables'
import { computeReturnAmounts, returnedShares, returnRefusal, saleLineDiscounts } from './returnAmounts'

/** Two syrups with a tax of 18 % and a bandage, a tenth less for all of it. */
const sale = { subtotal: 2500, taxAmount: 360, total: 2610, dueAmount: 0 }
const [syrups, bandage] = [1, 2]
/**
 * The tenth comes to 200 and 50, while the tax is on the full price: 18 % of 2000 is 360, and 2500
 * - 250 + 360 makes the total of 2610.
 */
const lines = [
  { id: syrups, quantity: 2, unitPrice: 1000, taxRate: 18 },
  { id: bandage, quantity: 1, unitPrice: 500, taxRate: 0 },
].map(item => ({
  item: item as SaleItem,
  discount: (item.quantity * item.unitPrice) / 10,
  returnedQuantity: 0,
  returnableQuantity: item.quantity,
}))
const taken = (...quantities: [id: number, quantity: number][]) => new Map(quantities)

// One syrup cost 1000 - 200 / 2 = 900 and its tax is 180, so 1080 comes back. With 500 still owed,
// that debt is lowered first and 580 is handed back.
test.each([
  ['one piece', taken([syrups, 1]), 0, { subtotal: 900, taxAmount: 180, debtDeduction: 0, refundAmount: 1080 }],
  ['one piece of a debt', taken([syrups, 1]), 500, { debtDeduction: 500, refundAmount: 580 }],
  ['all', taken([syrups, 2], [bandage, 1]), 0, { subtotal: 2250, taxAmount: 360, refundAmount: 2610 }],
])('%s comes back at what was paid for it', (_, quantities, dueAmount, amounts) => {
  expect(computeReturnAmounts({ ...sale, dueAmount }, lines, quantities, [], sale.total)).toMatchObject(amounts)
})

test('a promotion is taken off its own articles, any other discount off all', () => {
  const [cream, milk] = [
    { id: 1, subtotal: 8000 },
    { id: 2, subtotal: 4000 },
  ]
  // Of 13,440 with tax, 8240 was paid, so 5200 came off. The promotion accounts for 4000 on the
  // cream; the other 1200 is spread by the subtotals before the promotion, 800 and 400.
  const sold = { subtotal: 12_000, taxAmount: 1440, total: 8240 }
  expect(saleLineDiscounts(sold, [cream, milk], new Map([[1, 4000]]))).toEqual([4800, 400])
})

// One of two syrups would take back 900 of the insurer's 1800, so the refusal applies. The bandage
// has no coverage item, so its return doesn't touch the insurer.
test('what an insurer has been billed stays, the rest can come back', () => {
  const item = { id: 1, saleItemId: syrups, quantity: 2, amount: 1800, returnedAmount: 0 } as SaleCoverageItem
  const billed = [{ coverageId: 1, refusal: 'Déjà facturé', items: [item], rate: 90 }]
  expect(returnRefusal(billed, taken([syrups, 1]), lines)).toBe('Déjà facturé')
  expect(returnRefusal(billed, taken([bandage, 1]), lines)).toBeUndefined()
})

// The last piece is worth 33 by itself, but the insurer has 100 - 66 = 34 left to take back. The
// customer's value is held at 0 instead of falling to -1, and the subtotal follows the insurer's
// 34. The second line stays with the customer, so this isn't the last return of the sale.
test('with the last piece the insurer has paid nothing, whatever the others were rounded to', () => {
  const item = { id: 1, unitPrice: 33.33, taxRate: 0, quantity: 3 } as SaleItem
  const covered = { id: 1, saleItemId: 1, quantity: 3, amount: 100, returnedAmount: 66 } as SaleCoverageItem
  const paid = { subtotal: 100, taxAmount: 0, total: 100, dueAmount: 0 }
  const last = { item, discount: 0, returnedQuantity: 2, returnableQuantity: 1 }
  const other = { item: { ...item, id: 2 }, discount: 0, returnedQuantity: 0, returnableQuantity: 3 }
  expect(
    computeReturnAmounts(paid, [last, other], taken([1, 1]), [{ coverageId: 1, items: [covered], rate: 100 }], 0),
  ).toMatchObject({
    subtotal: 34,
    insurerShare: 34,
    refundAmount: 0,
  })
})

test('what is kept is covered up to the ceiling again', () => {
  const [zinc, artesu] = [
    { id: 1, unitPrice: 1785, taxRate: 0, quantity: 1 },
    { id: 2, unitPrice: 2750, taxRate: 0, quantity: 3 },
  ] as [SaleItem, SaleItem]
  // 80 % of 9,285 would be 7,428.
  const covered = [
    { id: 1, saleItemId: 1, quantity: 1, baseAmount: 1785, amount: 961, returnedAmount: 0 },
    { id: 2, saleItemId: 2, quantity: 3, baseAmount: 7500, amount: 4039, returnedAmount: 0 },
  ] as SaleCoverageItem[]
  // `before` is how many pieces came back earlier, and `ownPart` what the customer's part still
  // comes to after that.
  const amounts = (returned: number, before = 0, ownPart = 5035) => {
    const left = [
      { item: zinc, discount: 0, returnedQuantity: 0, returnableQuantity: 1 },
      { item: artesu, discount: 0, returnedQuantity: before, returnableQuantity: 3 - before },
    ]
    const coverage = { coverageId: 1, items: covered, rate: 80 }
    const { insurerShare, refundAmount } = computeReturnAmounts(
      { dueAmount: 0 },
      left,
      taken([2, returned]),
      [coverage],
      ownPart,
    )
    return [insurerShare, refundAmount]
  }
  // The insurer stopped at 5000. With one piece back, 80 % of the remaining 6785 is 5428, still
  // above that, so the customer gets the full 2750. With all three back, only 80 % of 1785 stays
  // covered, 1428: the insurer saves 3572 and the customer gets 8250 - 3572 = 4678.
  expect([amounts(1), amounts(3)]).toEqual([
    [0, 2750],
    [3572, 4678],
  ])
  // Returned in two steps, the three pieces come to the same: 2750 and then 1928 make 4678.
  expect(amounts(2, 1, 2285)).toEqual([3572, 1928])
})

// In the second case the customer pays 2100 at first. Without one tablet, the second insurer pays
// 80 % of 11,000 - 3000, which is 6400, and leaves 1600 to the customer: 500 comes back.
test.each([
  ['both insurers have reached their ceilings', [1111, 889], [2500, 3000, 2500], 0],
  ['only the first has, and the second pays its rate of the rest', [4666, 3734], [500, 600, 500], 6400],
])('with two insurers, when %s', (_, second, refunds, noLongerPaid) => {
  const [tablet, syrup] = [
    { id: 1, unitPrice: 2500, taxRate: 0, quantity: 3 },
    { id: 2, unitPrice: 3000, taxRate: 0, quantity: 2 },
  ] as [SaleItem, SaleItem]
  const covers = (amounts: number[], bases: number[]) =>
    amounts.map((amount, index) => {
      const { id, quantity } = [tablet, syrup][index]!
      return { id, saleItemId: id, quantity, baseAmount: bases[index], amount, returnedAmount: 0 } as SaleCoverageItem
    })
  // The second insurer's bases are what the first leaves of each line: 7500 - 1667 = 5833 and 6000
  // - 1333 = 4667.
  const coverages = [
    { coverageId: 1, items: covers([1667, 1333], [7500, 6000]), rate: 70 },
    { coverageId: 2, items: covers(second, [5833, 4667]), rate: 80 },
  ]
  const back = new Map([
    [1, 0],
    [2, 0],
  ])
  let ownPart = 13_500 - 3000 - sum(second)
  let insurers = 0
  // A tablet, a syrup and another tablet come back one at a time, so one of each is kept in the
  // end.
  for (const [index, id] of [1, 2, 1].entries()) {
    const left = [tablet, syrup].map(item => {
      const returnedQuantity = back.get(item.id)!
      return { item, discount: 0, returnedQuantity, returnableQuantity: item.quantity - returnedQuantity }
    })
    const { insurerShare, refundAmount } = computeReturnAmounts(
      { dueAmount: 0 },
      left,
      taken([id, 1]),
      coverages,
      ownPart,
    )
    expect(refundAmount).toBe(refunds[index])
    // Needs the same `left` and coverages as the computation above, so it runs before the counts
    // move on. The returnedAmount it gives already includes earlier returns and therefore replaces
    // the old one instead of being added to it.
    for (const [place, shares] of returnedShares(coverages, taken([id, 1]), left).entries())
      for (const { id, returnedAmount } of shares)
        coverages[place]!.items.find(item => item.id === id)!.returnedAmount = returnedAmount
    back.set(id, back.get(id)! + 1)
    ownPart -= refundAmount
    insurers += insurerShare
  }
  expect(insurers).toBe(noLongerPaid)
})
