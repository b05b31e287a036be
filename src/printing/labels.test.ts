/*
 * Checks labels from the choice of products to the paper: the kind of bars for a code, the filling
 * of sheets, the lines on the receipt printer and the counts read from an address.
 */
import { expect, test } from 'vitest'
import { labelPageCount } from './LabelFormat'
import { parseLabelQuantities, withAll, withCount } from './labelSelection'
import { barcodeForLabel, labelSheetDocument } from './labelSheetDocument'
import { linesOnPaper } from './testPaper'
import { thermalLabels } from './thermalLabels'

// The numeric pairs differ in the check digit alone: a wrong one makes the code fall back to
// code128.
test.each([
  ['4006381333931', 'ean13'],
  ['4006381333932', 'code128'],
  ['96385074', 'ean8'],
  ['96385075', 'code128'],
  ['REF-1', 'code128'],
])('%s prints as %s', (code, kind) => expect(barcodeForLabel(code)).toBe(kind))

test('sheets are filled one after the other', () => {
  expect([0, 24, 25].map(labels => labelPageCount(labels, 'a4x24'))).toEqual([0, 1, 2])
  // One label more than a sheet holds: the second page has a single label, and the cells that fill
  // it up are not counted.
  const items = [{ name: 'Sirop', code: '96385074', price: 500, count: 25 }]
  const { content } = labelSheetDocument({ items, format: 'a4x24', shopName: null })
  const pages = content as unknown as { table: { body: unknown[][] } }[]
  expect(pages.map(({ table }) => table.body.flat().filter(cell => cell !== '').length)).toEqual([24, 1])
})

test('labels print one below the other on the receipt printer', () => {
  const items = [
    { name: 'Crème\x1bp0', code: '4006381333932', price: 1500, count: 2 },
    { name: 'Gaze', code: 'A{B', count: 1 },
  ]
  const [rule, label] = ['-'.repeat(32), ['Creme?p0', '[4006381333932]', '1 500 FCFA']]
  expect(linesOnPaper(thermalLabels(items, 'mm58'))).toEqual([...label, rule, ...label, rule, 'Gaze', '[{BA{{B]', rule])
  // A control character in a name prints as a question mark, but in a code it stops the printing.
  expect(() => thermalLabels([{ name: 'A', code: '\x1bp0', count: 1 }], 'mm58')).toThrow('Code-barres non imprimable')
})

test('the selection comes with the address and stays within limits', () => {
  const selection = parseLabelQuantities(new URLSearchParams('ids=7,8,x,9,10&qty=3,0,5000'))
  expect([...selection]).toEqual([
    [7, 3],
    [8, 1],
    [9, 999],
    [10, 1],
  ])
  expect(parseLabelQuantities(new URLSearchParams('')).size).toBe(0)
  // Product 8 is unticked and ticked again, so it comes last with one label, while 7 keeps its 3.
  expect([...withAll(withCount(withCount(selection, 8, 0), 9, 1000), [7, 8])]).toEqual([
    [7, 3],
    [9, 999],
    [10, 1],
    [8, 1],
  ])
})
