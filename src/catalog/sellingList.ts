import { foldSearchText, searchWords } from './foldSearchText'
import { matchesSearch, type ProductBundle, searchText } from './ProductBundle'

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

/**
 * What the till lists for a search and a category: the names that begin with the search, then the others.
 * The products come in selling order, and keep it.
 */
export function sellingList(products: ListedProduct[], query: string, categoryId: number | null): ProductBundle[] {
  const words = searchWords(query)
  const prefix = foldSearchText(query.trim())
  const first: ProductBundle[] = []
  const others: ProductBundle[] = []
  for (const { bundle, searchText } of products) {
    if (categoryId !== null && bundle.product.categoryId !== categoryId) continue
    if (!matchesSearch(searchText, words)) continue
    const nameBegins = prefix.length <= bundle.product.name.length && searchText.startsWith(prefix)
    ;(nameBegins ? first : others).push(bundle)
  }
  return first.concat(others)
}
