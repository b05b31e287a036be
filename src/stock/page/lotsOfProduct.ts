import { queryOptions } from '@tanstack/react-query'
import { host } from '../../link/page/host'

/** Follows the catalogue: the rest without a lot changes with the stock. */
export const lotsOfProduct = (productId: number) =>
  queryOptions({
    queryKey: [['lots', 'catalogue'], 'ofProduct', productId],
    queryFn: () => host.lots.lotsOfProduct(productId),
  })
