/*
 * Puts one request at a time through the four rules on status, product, stock and notice, and
 * checks exactly which hold and which name is shown.
 */
import { expect, test } from 'vitest'
import {
  awaitsNotice,
  displayName,
  hasArrived,
  isOrderedWaiting,
  isWaiting,
  type MissingRequestView,
} from './MissingRequestView'

const rules = { isWaiting, isOrderedWaiting, hasArrived, awaitsNotice }
const wanted = { status: 'open', productId: 7, quantity: 2, label: 'Sirop', notifiedAt: null }

test.each([
  [{}, 1, ['isWaiting']],
  [{ productId: null }, 0, ['isWaiting']],
  [{ status: 'ordered' }, 1, ['isOrderedWaiting']],
  [{ status: 'ordered' }, 2, ['hasArrived', 'awaitsNotice']],
  [{ notifiedAt: new Date() }, 2, ['hasArrived']],
  [{ status: 'closed' }, 2, []],
])('%o with %i in stock: %j', (request, sellable, names) => {
  // The cast is needed since phone and order reference are left out; neither the rules nor
  // displayName read them.
  const view = { request: { ...wanted, ...request }, sellable, contactName: null } as MissingRequestView
  expect(Object.entries(rules).flatMap(([name, holds]) => (holds(view) ? name : []))).toEqual(names)
  expect([displayName(view), displayName({ ...view, contactName: 'Awa' })]).toEqual(['Sirop', 'Awa'])
})
