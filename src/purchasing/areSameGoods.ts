import { lettersAndFigures } from './lettersAndFigures'
import { quantityChanges } from './quantityChanges'
import type { ReceptionLineInput } from './Reception'

type Goods = Pick<ReceptionLineInput, 'productId' | 'quantity' | 'batchNumber'>[]

/** Whether two deliveries look like one: as much of each article, and no lots that say otherwise. */
export function areSameGoods(one: Goods, other: Goods): boolean {
  const [lots, others] = [lotsOf(one), lotsOf(other)]
  const haveOtherLots = lots.length > 0 && others.length > 0 && !lots.some(lot => others.includes(lot))
  return !haveOtherLots && [...quantityChanges(one, other).values()].every(more => more === 0)
}

const lotsOf = (goods: Goods) => goods.map(({ batchNumber }) => lettersAndFigures(batchNumber)).filter(Boolean)
