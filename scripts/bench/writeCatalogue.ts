/*
 * Fills the catalogue: categories, products with four prices each, medicine data and blister
 * packs. Product ids are worked out here and not left to the database, so packs can be numbered
 * after the products. The cost is drawn once per article, in order, so the same random sequence
 * gives the same prices. The returned list leaves out the packs.
 */
import { type Article, makeArticles } from './articles'
import type { InsertRow } from './rowWriter'
import type { ShopSize } from './ShopHistory'

export interface Product extends Article {
  id: number
  sku: string
  cost: number
  price: number
  taxRate: number
}

/** The products with their prices and medicine data, and a blister pack of up to 1,000 of them as products of their own. */
export function writeCatalogue(insert: InsertRow, random: () => number, size: ShopSize): Product[] {
  const articles = makeArticles(size)
  const createdAt = size.firstDay
  const categories = [...new Set(articles.map(({ category }) => category))]
  // Products find their category by its place in this list plus one, so these must be the first
  // rows of their table, written in this order.
  for (const name of categories) insert('categories', { name, slug: name, created_at: createdAt })

  const products = articles.map((article, index) => {
    // The cube pulls most costs towards the low end: a draw of 0.5 gives 150 + 5 × 375 = 2025, and
    // a price of 2835. Costs run from 150 to 15145.
    const cost = 150 + 5 * Math.floor(random() ** 3 * 3000)
    const taxRate = article.medicine ? 0 : 18
    const id = index + 1
    return { ...article, id, sku: `ART${padded(id, 5)}`, cost, price: toFiveFrancs(cost * 1.4), taxRate }
  })
  for (const product of products) {
    writeProduct(product)
    if (product.medicine) writeMedicine(product)
  }
  const boxes = products.filter(({ medicine }) => medicine?.form === 'comprimé' && medicine.list !== 'narcotic')
  for (const box of boxes.slice(0, 1000)) writeBlisterPack(box)
  return products

  function writeProduct({ id, name, sku, category, cost, price, taxRate }: Product, barcode = ean13(id)): void {
    insert('products', {
      id,
      name,
      sku,
      barcode,
      category_id: categories.indexOf(category) + 1,
      unit_id: 8,
      tax_rate_id: taxRate ? 2 : 1,
      cost_price: cost,
      tracks_batches: taxRate ? 0 : 1,
      created_at: createdAt,
    })
    // A price of 2835 is stored as 2835, 2695, 2550 and 2410, under price types 1 to 4.
    for (const [index, share] of [1, 0.95, 0.9, 0.85].entries()) {
      const row = {
        product_id: id,
        price_type_id: index + 1,
        price: toFiveFrancs(price * share),
        created_at: createdAt,
      }
      insert('product_prices', row)
    }
  }

  function writeMedicine({ id, price, category, medicine }: Product): void {
    const { dci, dosage, form, laboratory, list } = medicine!
    // Odd ids give 1 and a reference price of nine tenths, even ones 0 and none.
    const reimbursable = id % 2
    insert('medicines', {
      product_id: id,
      dci,
      dosage,
      form,
      laboratory,
      prescription_list: list,
      reimbursable,
      reference_price: reimbursable ? toFiveFrancs(price * 0.9) : null,
      therapeutic_class: category,
      created_at: createdAt,
    })
  }

  function writeBlisterPack(box: Product): void {
    // Starts after the last product: with 5000 of them, box 12 has pack 5012. The new id also
    // gives the pack a barcode of its own.
    const id = products.length + box.id
    const price = toFiveFrancs(box.price * 0.55)
    // Half a box costs a little more than half its price: 2835 becomes 1560.
    writeProduct({ ...box, id, name: `${box.name} · Plaquette`, sku: `${box.sku}-D2`, cost: box.cost / 2, price })
    writeMedicine({ ...box, id, price })
    insert('product_packs', { parent_id: box.id, product_id: id, label: 'Plaquette', factor: 2 })
  }
}

function toFiveFrancs(amount: number): number {
  return Math.round(amount / 5) * 5
}

export function padded(number: number, length: number): string {
  return String(number).padStart(length, '0')
}

function ean13(id: number): string {
  const digits = `618${padded(id, 9)}`
  // Weights go 1, 3, 1, 3 from the left. Id 1 gives 618000000001, whose sum is 6 + 3 + 8 + 3 = 20;
  // the last `% 10` then turns 10 into the check digit 0.
  const weighted = [...digits].reduce((sum, digit, index) => sum + Number(digit) * (index % 2 ? 3 : 1), 0)
  return `${digits}${(10 - (weighted % 10)) % 10}`
}
