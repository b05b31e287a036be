/*
 * Checks the search and filters of count lines, the lookup by code and the warning for mistyped
 * counts, the first two on the same three lines.
 */
import { expect, test } from 'vitest'
import { filteredLines, type LineFilter, lineWithCode, looksMistyped, searchableLine } from './inventory'

const line = (id: number, label: string, sku: string, countedQuantity: number | null, barcode: string | null = null) =>
  searchableLine({
    id,
    inventoryId: 1,
    productId: id,
    label,
    sku,
    barcode,
    expectedQuantity: 2,
    stockQuantity: 2,
    countedQuantity,
    difference: countedQuantity === null ? null : countedQuantity - 2,
  })
/**
 * The SKU of the third line is the barcode of the first, so a lookup that tried SKUs first would
 * answer 3 instead of 1.
 */
const lines = [
  line(1, 'Éosine 2 %', 'EOS', null, '3400930000007'),
  line(2, 'Vitamine C - 20 comprimés', 'VIT-20', 2),
  line(3, 'Gants', '3400930000007', 0),
]

test.each<[string, LineFilter, number[]]>([
  ['', 'all', [1, 2, 3]],
  ['éOSINE', 'all', [1]],
  ['vit-2', 'all', [2]],
  ['20comprimes vitamine', 'all', [2]],
  ['gants ', 'all', [3]],
  ['', 'pending', [1]],
  ['', 'counted', [2, 3]],
  ['', 'difference', [3]],
  ['vit', 'difference', []],
])('"%s" among "%s" finds %j', (search, filter, ids) => {
  expect(filteredLines(lines, search, filter).map(({ id }) => id)).toEqual(ids)
})

test('a code is a barcode first, else an SKU', () => {
  expect(['3400930000007', 'vit-20', '12'].map(code => lineWithCode(lines, code)?.id)).toEqual([1, 2, undefined])
})

test('a count of ten times as much, or of a tenth, looks mistyped', () => {
  // Counted, then expected. The first three differ at least tenfold, as 55 does from 5. The others
  // must not be found: 120 is under 10 × 13, 11 is under twenty pieces, and a zero on either side
  // is not judged.
  const counts = [
    [130, 13],
    [55, 5],
    [4, 44],
    [120, 13],
    [11, 1],
    [130, 0],
    [5, 44],
    [1, 11],
    [0, 44],
  ] as const
  const found = counts.filter(([countedQuantity, expectedQuantity]) =>
    looksMistyped({ countedQuantity, expectedQuantity }),
  )
  expect(found).toEqual(counts.slice(0, 3))
})
