import { foldSearchText, searchWords } from '../common/foldSearchText'
import { type ProductBundle, searchText } from './ProductBundle'

/** A product with what sorting and searching need, worked out once. */
export interface ListedProduct {
  bundle: ProductBundle
  sortName: string
  searchText: string
}

export function listedProduct(bundle: ProductBundle): ListedProduct {
  return { bundle, sortName: bundle.product.name.toLowerCase(), searchText: searchText(bundle) }
}

/** Featured products first, then by name; by character code, so that "Éosine" follows "Zinc". */
export function inSellingOrder(a: ListedProduct, b: ListedProduct): number {
  if (a.bundle.product.isFeatured !== b.bundle.product.isFeatured) return a.bundle.product.isFeatured ? -1 : 1
  if (a.sortName === b.sortName) return a.bundle.product.id - b.bundle.product.id
  return a.sortName < b.sortName ? -1 : 1
}

/** What is found of a list: the names that begin with the search, then the others. */
export function sellingSearch(find: (words: string[]) => ListedProduct[], query: string): ListedProduct[] {
  const beginning = foldSearchText(query.trim())
  const first: ListedProduct[] = []
  const rest: ListedProduct[] = []
  for (const product of find(searchWords(query)))
    (product.searchText.startsWith(beginning) ? first : rest).push(product)
  return first.concat(rest)
}
