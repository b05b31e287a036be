import type { CatalogueReader } from '../../catalog/host/CatalogueReader'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { sum } from '../../common/amounts'
import type { QuoteDraftLine } from '../Quote'

type PricedLine = Omit<QuoteDraftLine, 'description'>

/** What these lines let the client off: a lower price or tax than the catalogue's is a discount, too. */
export function belowCatalogue(catalogue: CatalogueReader, lines: PricedLine[]): number {
  const ids = lines.flatMap(({ productId }) => productId ?? [])
  const bundles = catalogue.loadProductBundles(ids, false)
  const articles = new Map<number | null, ProductBundle>(bundles.map(bundle => [bundle.product.id, bundle]))
  return sum(
    lines.map(({ productId, unitPrice, taxRate, quantity }) => {
      const article = articles.get(productId)
      // A quote takes prices with two decimals over.
      const price = Number((article?.sellingPrice ?? 0).toFixed(2))
      const rate = article?.taxRate?.rate ?? 0
      // The tax is owed all the same: a higher price doesn't make up for it.
      const asked = withTax(Math.min(unitPrice, price), Math.min(taxRate, rate))
      return (withTax(price, rate) - asked) * quantity
    }),
  )
}

const withTax = (price: number, taxRate: number) => price * (1 + taxRate / 100)
