import { foldSearchText } from '../common/foldSearchText'

interface NamedArticle {
  name: string
  sku: string
  barcode: string | null
}

/** Whether this is the whole name of the article, or one of its codes. */
export function isCalled({ name, sku, barcode }: NamedArticle, text: string): boolean {
  return [name, sku, barcode].some(known => known && plainName(known) === plainName(text))
}

/** Names and codes are compared without blanks, case and accents. */
export const plainName = (text: string) => foldSearchText(text).replace(/\s/g, '')
