/*
 * Writes the papers around a shop's goods: a supplier's order with its receipt and payment, a
 * customer's return, and a quote. Each function writes through the `insert` it is given, the
 * parent row first, because the id that comes back links the rows below it. Times are whole
 * seconds counted from a day's midnight or from the moment of a sale. Nothing is looked up, so the
 * purchase, the sale and the products must already have their ids.
 */
import type { InsertRow } from './rowWriter'
import type { Product } from './writeCatalogue'

const hour = 3600
const day = 24 * hour

export interface Delivery {
  purchaseId: number
  supplierId: number
  /** "CMD250314" and the like, without its number. */
  reference: string
  products: { product: Product; quantity: number }[]
  total: number
  isPaid: boolean
  userId: number
  midnight: number
}

/** What the goods were ordered with the day before, and the payment a month later. */
export function writeDeliveryPapers(insert: InsertRow, delivery: Delivery): void {
  const { purchaseId, supplierId, reference, products, total, isPaid, userId, midnight } = delivery
  // Counted from the midnight that opens the day of delivery: ordered at 16:00 and sent at 17:00
  // the day before, closed at 8:00 that morning.
  const orderId = insert('supplier_orders', {
    reference: `${reference}001`,
    supplier_id: supplierId,
    status: 'received',
    user_id: userId,
    created_at: midnight - 8 * hour,
    sent_at: midnight - 7 * hour,
    expected_at: midnight,
    closed_at: midnight + 8 * hour,
  })
  for (const { product, quantity } of products) {
    insert('supplier_order_items', {
      order_id: orderId,
      product_id: product.id,
      product_name: product.name,
      quantity,
      unit_cost: product.cost,
      received_quantity: quantity,
    })
  }
  insert('supplier_order_receipts', { order_id: orderId, purchase_id: purchaseId })
  // An unpaid delivery, or one that costs nothing, keeps its order and receipt but gets no payment
  // row.
  if (!isPaid || total === 0) return
  insert('supplier_payments', {
    supplier_id: supplierId,
    purchase_id: purchaseId,
    payment_method_id: 7,
    amount: total,
    balance_before: total,
    balance_after: 0,
    user_id: userId,
    created_at: midnight + 30 * day,
  })
}

interface Sale {
  id: number
  reference: string
  userId: number
  moment: number
}

/** One piece comes back within the hour, and isn't sold again. */
export function writeReturn(insert: InsertRow, sale: Sale, itemId: number, product: Product): void {
  // The rate is a percentage on top of the price: 1000 at 18 gives a tax of 180 and a total of
  // 1180.
  const tax = Math.round((product.price * product.taxRate) / 100)
  const amounts = { subtotal: product.price, tax_amount: tax, total: product.price + tax }
  // The first three characters give way to RET, so ABC250314001 becomes RET250314001 and keeps its
  // date and number.
  const returnId = insert('returns', {
    reference: `RET${sale.reference.slice(3)}`,
    sale_id: sale.id,
    user_id: sale.userId,
    type: 'refund',
    ...amounts,
    refund_method: 'cash',
    status: 'completed',
    created_at: sale.moment + hour,
  })
  insert('return_items', {
    return_id: returnId,
    sale_item_id: itemId,
    product_id: product.id,
    product_name: product.name,
    quantity: 1,
    unit_price: product.price,
    tax_rate: product.taxRate,
    ...amounts,
    restock_item: 0,
  })
}

export function writeQuote(insert: InsertRow, reference: string, products: Product[], midnight: number): void {
  // One piece of each product, so the prices add up as they are; an empty list gives a quote of 0
  // without items.
  const subtotal = products.reduce((sum, { price }) => sum + price, 0)
  const quoteId = insert('quotes', {
    reference,
    customer_name: 'Clinique',
    status: 'sent',
    valid_until: midnight + 30 * day,
    subtotal,
    total: subtotal,
    created_at: midnight + 9 * hour,
  })
  for (const [index, { id, name, price }] of products.entries()) {
    insert('quote_items', {
      quote_id: quoteId,
      product_id: id,
      description: name,
      quantity: 1,
      unit_price: price,
      sort_order: index,
    })
  }
}
