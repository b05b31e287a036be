import { expect, test } from 'vitest'
import { inSellingOrder, listedProduct, sellingList } from './sellingList'
import { testBundle } from './testBundle'

test('lists the names that begin with the search, then the featured, then by character code', () => {
  const products = [
    testBundle({ id: 1, name: 'zinc' }),
    testBundle({ id: 2, name: 'Éosine au zinc' }),
    testBundle({ id: 3, name: 'Crème au zinc', isFeatured: true }),
    testBundle({ id: 4, name: 'Aspirine', categoryId: 7 }),
  ]
  const listed = products.map(listedProduct).sort(inSellingOrder)
  const ids = (query: string, categoryId: number | null = null) =>
    sellingList(listed, query, categoryId).map(({ product }) => product.id)
  expect(ids('')).toEqual([3, 4, 1, 2])
  expect(ids(' Zinc ')).toEqual([1, 3, 2])
  expect(ids('', 7)).toEqual([4])
})
