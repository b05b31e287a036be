/*
 * Checks the names of orders: takeaway and delivery go by their number even when a table is given,
 * the other types by the table or, without one, by 'Commande'.
 */
import { expect, test } from 'vitest'
import type { DiningOrder, DiningTable } from '../data/db/tables'
import { diningOrderLabel } from './ActiveDiningOrder'

test.each([
  ['takeaway', 'À emporter n° 7', 'À emporter n° 7'],
  ['delivery', 'Livraison n° 7', 'Livraison n° 7'],
  ['dine_in', 'Table 4', 'Commande n° 7'],
  ['terrace', 'Table 4', 'Commande n° 7'],
])('an order of the type %s is called %s, without a table %s', (orderType, atTable, elsewhere) => {
  const order = { orderType, number: 7 } as DiningOrder
  expect([diningOrderLabel(order, { name: '4' } as DiningTable), diningOrderLabel(order)]).toEqual([atTable, elsewhere])
})
