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

/** What is found of a list: the names that begin with the search, then the dose that it names, then the others. */
export function sellingSearch(find: (words: string[]) => ListedProduct[], query: string): ListedProduct[] {
  const beginning = foldSearchText(query.trim())
  const words = searchWords(query)
  const found = find(words)
  const dose = words.length > 1 && found.length <= mostRead ? numbersIn(query) : []
  const first: ListedProduct[] = []
  const second: ListedProduct[] = []
  const rest: ListedProduct[] = []
  for (const product of found) {
    if (product.searchText.startsWith(beginning)) first.push(product)
    else (dose.length === 0 || isOfDose(product, dose) ? second : rest).push(product)
  }
  return first.concat(second, rest)
}

/** Whoever is shown more types on. */
const mostRead = 1000

/** Whole ones: whoever looks for 5 mg doesn't mean 2,5 or 50 mg. */
const numbersIn = (text: string): string[] => text.match(/\d+([.,]\d+)?/g) ?? []

function isOfDose({ bundle: { product, pharmacy } }: ListedProduct, dose: string[]): boolean {
  const numbers = numbersIn(`${product.name} ${pharmacy.medicine?.dosage}`)
  return dose.every(number => numbers.includes(number))
}
