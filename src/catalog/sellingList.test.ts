/*
 * Checks the order in which a search lists what it finds: names that begin with it, then the dose
 * that is meant, then the others.
 */
import { expect, test } from 'vitest'
import { findInPieces, searchPieces } from './searchPieces'
import { inSellingOrder, listedProduct, sellingSearch } from './sellingList'
import { testBundle } from './testBundle'

test('lists the names that begin with the search, then the featured, then by character code', () => {
  const products = [
    testBundle({ id: 1, name: 'zinc' }),
    testBundle({ id: 2, name: 'Éosine au zinc' }),
    testBundle({ id: 3, name: 'Crème au zinc', isFeatured: true }),
    testBundle({ id: 4, name: 'Aspirine' }),
  ]
  // `sellingSearch` only splits what it is given into groups, so the order within each comes from
  // this sort.
  const listed = products.map(listedProduct).sort(inSellingOrder)
  expect(listed.map(({ bundle }) => bundle.product.id)).toEqual([3, 4, 1, 2])
  const found = sellingSearch(words => findInPieces(searchPieces(listed), words), ' Zinc ')
  expect(found.map(({ bundle }) => bundle.product.id)).toEqual([1, 3, 2])
})

// The SKU and barcode hold a 5 too, but only name and dosage are read for the dose. There "2,5" is
// one number, not a 5, so 5 mg moves ahead of it.
test.each([
  ['bisoprolol 5', ['5 mg', '2,5 mg', '50 mg']],
  ['5MG bisoprolol', ['5 mg', '2,5 mg']],
  ['bisoprolol 50', ['50 mg']],
])('"%s" lists the dose that is meant first', (query, doses) => {
  const listed = ['2,5 mg', '5 mg', '50 mg'].map(dosage =>
    listedProduct(testBundle({ name: 'Bisoprolol', sku: 'BIS-5', barcode: '3400500000005' }, { dosage })),
  )
  const found = sellingSearch(words => findInPieces(searchPieces(listed), words), query)
  expect(found.map(({ bundle }) => bundle.pharmacy.medicine?.dosage)).toEqual(doses)
})
