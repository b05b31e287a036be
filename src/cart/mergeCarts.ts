import { roundTo3Decimals } from '../common/quantities'
import { type Cart, type CartLine, isSameArticle } from './Cart'
import { dealOut } from './dealOut'

/** What is changed together. */
const header = [
  ['priceTypeId'],
  ['customerId', 'customerName'],
  ['discountPercent', 'discountAmount', 'discountedSubtotal'],
  ['notes'],
  ['promoCode'],
] as const

/** What of a cart lies with its order, where several pages may change it. Its key is that of the cart that did last. */
export type KeptCart = Pick<Cart, 'key' | 'items' | (typeof header)[number][number]>

/** What others have made of a cart, with what was changed here since it was as `before`. */
export function mergeCarts(before: KeptCart, here: KeptCart, others: KeptCart): Omit<KeptCart, 'key'> {
  const changedHere = header
    .filter(fields => fields.some(field => here[field] !== before[field]))
    .flatMap(fields => fields.map(field => [field, here[field]]))
  const { key, ...merged } = { ...others, ...Object.fromEntries(changedHere) } as KeptCart
  return { ...merged, items: mergeLines(before.items, here.items, others.items) }
}

/** A new note or price may have made two lines the same: what was taken out goes from the last of them. */
function mergeLines(before: CartLine[], here: CartLine[], others: CartLine[]): CartLine[] {
  const merged = others.map(line => ({ ...line }))
  for (const line of here) {
    const known = merged.findLast(isSameArticle(line))
    if (known) known.quantity = roundTo3Decimals(known.quantity + line.quantity)
    else merged.push({ ...line })
  }
  dealOut(before, [...merged].reverse(), (line, wanted, dish) => {
    // What both have taken out takes no other dish along, were it the same product.
    if (!isSameArticle(dish)(line) && before.some(isSameArticle(line))) return 0
    const quantity = Math.min(wanted, line.quantity)
    line.quantity = roundTo3Decimals(line.quantity - quantity)
    return quantity
  })
  return merged.filter(({ quantity }) => quantity > 0)
}

/** Whether both hold the same dishes in the same order, whatever the kitchen has of them. */
export const hasSameLines = (one: CartLine[], other: CartLine[]) =>
  one.length === other.length &&
  one.every((line, index) => isSameArticle(line)(other[index]!) && line.quantity === other[index]!.quantity)

/** Whether there is nothing to save. */
export const isSameCart = (one: KeptCart, other: KeptCart) =>
  header.flat().every(field => one[field] === other[field]) && hasSameLines(one.items, other.items)
