/*
 * Runs `computeCartCoverage` on small carts and compares the amounts paid, one inner list per
 * contract that pays something. Each case gives lines, contracts, these lists and, for a
 * discounted cart, its total. The flag for a reached ceiling is derived from the contracts instead
 * of being listed.
 */
import { expect, test } from 'vitest'
import type { CoverageContractInput } from './CoverageResult'
import { type CoverageLineInput, computeCartCoverage } from './computeCartCoverage'

/**
 * The amount is also the product id, so a line of 99 is one that the test excludes.
 */
const medicine = (amount: number, values: Partial<CoverageLineInput> = {}): CoverageLineInput => ({
  productId: amount,
  quantity: 1,
  amount,
  isMedicine: true,
  reimbursable: true,
  referencePrice: null,
  ...values,
})
const soap = medicine(500, { isMedicine: false, reimbursable: false })
/**
 * A medicine that isn't reimbursable tells the two narrower scopes apart: only `medicines` pays
 * its 300.
 */
const unlisted = medicine(600, { reimbursable: false })
const contract = (rate: number, values: Partial<CoverageContractInput> = {}): CoverageContractInput => ({
  patientInsuranceId: rate,
  insurerId: 1,
  label: '',
  rate,
  scope: 'all',
  usesReferencePrice: false,
  saleCeiling: null,
  yearRemaining: null,
  ...values,
})
/**
 * The reference gives a base of 2 × 300 = 600, of which 70 % is 420. The second contract ignores
 * it and pays from the remaining 580.
 */
const withReference = medicine(1000, { quantity: 2, referencePrice: 300 })

/** Without a total the cart has no discount. */
test.each<[string, CoverageLineInput[], CoverageContractInput[], number[][], number?]>([
  ['shares a discount among the lines', [medicine(1000), medicine(500)], [contract(70)], [[560, 280]], 1200],
  ['rounds halves up, and leaves what rounds to nothing', [medicine(125), medicine(1)], [contract(70)], [[88, 1]]],
  ['leaves a line whose part is 0', [medicine(1)], [contract(40)], []],
  ['covers what is reimbursable', [medicine(100), unlisted, soap], [contract(50, { scope: 'reimbursable' })], [[50]]],
  ['covers medicines', [medicine(100), unlisted, soap], [contract(50, { scope: 'medicines' })], [[50, 300]]],
  ['leaves what is taken out', [medicine(100), medicine(99), medicine(99)], [contract(50)], [[50]]],
  [
    'goes by the reference price of the main contract alone',
    [withReference],
    [contract(70, { usesReferencePrice: true }), contract(100, { usesReferencePrice: true })],
    [[420], [580]],
  ],
  [
    'goes by no reference price above what is paid',
    [medicine(200, { referencePrice: 300 })],
    [contract(50, { usesReferencePrice: true })],
    [[100]],
  ],
  ['stays under its ceiling', [medicine(1000), medicine(300)], [contract(100, { saleCeiling: 650.9 })], [[500, 150]]],
  [
    'gives the last line what is left',
    [1, 1, 1].map(one => medicine(one)),
    [contract(100, { yearRemaining: 2 })],
    [[1]],
  ],
  ['pays nothing once the year is used up', [medicine(100)], [contract(100, { yearRemaining: -200 })], []],
  ['leaves a second contract the rest', [medicine(100)], [contract(100), contract(100)], [[100]]],
  ['never pays more than the cart costs', [medicine(1), medicine(1)], [contract(100)], [[1]], 1],
])('an insurer %s', (_, lines, contracts, expected, total = lines.reduce((sum, { amount }) => sum + amount, 0)) => {
  const { contracts: covered } = computeCartCoverage(lines, contracts, new Set([99]), total)
  expect(covered.map(({ items }) => items.map(({ amount }) => amount))).toEqual(expected)
  // A ceiling of -200 counts as set, but then no contract is listed to carry the flag, hence the
  // check on `expected`. A limit that comes from the cart's total alone, as in the last case,
  // doesn't set it.
  const isCapped = contracts.some(({ saleCeiling, yearRemaining }) => saleCeiling ?? yearRemaining)
  expect(covered.some(({ capped }) => capped)).toBe(isCapped && expected.length > 0)
})
