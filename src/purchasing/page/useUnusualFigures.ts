/*
 * Gathers the figures that stand out in the lines and has them confirmed together, each after its
 * product's name.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { confirmFigures } from '../../catalog/page/confirmFigures'
import { host } from '../../link/page/host'
import { unusualFigure } from '../Reception'
import { type ReceptionLineDraft, readLine } from './receptionLines'

/** Asks before a figure too many is owed to the supplier and counted in the stock. */
export function useUnusualFigures(lines: ReceptionLineDraft[]): () => Promise<boolean> {
  // A product on several lines is looked up once.
  const productIds = [...new Set(lines.map(({ bundle }) => bundle.product.id))]
  const { data: most } = useQuery({
    queryKey: [['purchases', 'supplierOrders'], 'mostAtOnce', productIds],
    queryFn: () => host.purchases.mostAtOnce(productIds),
    placeholderData: keepPreviousData,
    gcTime: 0,
  })
  return async () => {
    const unusual = lines.flatMap(line => {
      const { id, name } = line.bundle.product
      // The check doesn't wait for the query: until it has answered, or for a product it doesn't
      // list, most is 0.
      const figure = unusualFigure(readLine(line), { cost: line.cost, most: most?.get(id) ?? 0 })
      return figure ? [`${name} : ${figure}`] : []
    })
    return confirmFigures(unusual)
  }
}
