import { expect } from 'vitest'
import { type Till, withDatabase } from './till'

/** What no sale, return, delivery or count may leave behind. */
const faults = {
  'stocks that differ from their last movement': `
    select stock.* from stock join (
      select product_id, variant_id, quantity_after, max(id) from stock_movements group by product_id, variant_id
    ) last on last.product_id = stock.product_id and last.variant_id is stock.variant_id
    where abs(quantity - quantity_after) > 0.0005`,
  'sales whose payments and debt don’t make their total': `
    select * from sales where abs(
      total + change_amount - due_amount - (select total(amount) from payments where sale_id = sales.id)
    ) > 0.5`,
  'lots below zero': 'select * from product_batches where quantity < 0',
}

export function expectSoundBooks(till: Till): void {
  const found = withDatabase(till, db => Object.entries(faults).map(([fault, sql]) => [fault, db.prepare(sql).all()]))
  expect(found).toEqual(Object.keys(faults).map(fault => [fault, []]))
}
