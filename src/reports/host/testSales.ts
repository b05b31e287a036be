/*
 * Gives tests a short way to record a sale with its lines, amounts worked out from quantity and
 * price.
 */
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SaleItemsTable, SalesTable } from '../../data/db/tables'

export interface TestLine {
  product: number
  name: string
  quantity: number
  price: number
  cost: number
}

/** Records a completed sale of these lines; gives its id. */
export function sellAt(
  db: AppDatabase,
  at: string,
  lines: TestLine[],
  values: Partial<typeof SalesTable.$inferInsert> = {},
): number {
  // Lines of 2 × 500 and 1 × 300 give a subtotal of 1300; a discount of 300 leaves a total of
  // 1000.
  const subtotal = lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0)
  const total = subtotal - (values.discountAmount ?? 0)
  const sale = { reference: `T${Math.random()}`, userId: 1, priceTypeId: 1, subtotal, total, createdAt: new Date(at) }
  // The given values come last, so they can replace any default, the status and the computed total
  // included.
  const saleId = db.insert(SalesTable, { ...sale, status: 'completed', ...values })
  for (const { product, name, quantity, price, cost } of lines) {
    const amount = quantity * price
    const item = { saleId, productId: product, productName: name, quantity, unitPrice: price, costPrice: cost }
    // A discount on the sale isn't spread over its lines: each keeps its full amount.
    db.insert(SaleItemsTable, { ...item, subtotal: amount, total: amount })
  }
  return saleId
}
