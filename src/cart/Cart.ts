import { dutyFeeSku } from '../catalog/houseArticles'
import { sum, taxOn } from '../common/amounts'
import { roundTo3Decimals } from '../common/quantities'
import { roundHalfAway } from '../common/roundHalfAway'
import type { CoverageOptions } from '../customers/CoverageOptions'
import type { PrescriptionDraft } from '../pharmacy/PrescriptionDraft'
import type { ActiveDiningOrder } from '../restaurant/ActiveDiningOrder'
import { discountFor, type PromotionItem, type PromotionRule } from './PromotionRule'

/** The sale being built at the till. */
export interface Cart {
  /** What it is recorded under, and what a manager's approvals are given for. */
  key: string
  /** In the order in which they were first added. */
  items: CartLine[]
  priceTypeId: number
  customerId?: number
  customerName?: string
  /** Whom the sale is for, when the customer only pays or owes it. */
  patient?: Patient
  discountPercent: number
  discountAmount: number
  /** What the cart came to, without tax, when that amount was taken off: of less, it is a smaller part. */
  discountedSubtotal?: number
  /** Trimmed, in capitals. */
  promoCode?: string
  /** Those that are active, newest first: attached by the store, never kept with the cart. */
  promotions: PromotionRule[]
  notes?: string
  coverage?: CoverageOptions
  /** By customer, of those chosen before. */
  otherCovers?: Map<number, CoverageOptions>
  prescription?: PrescriptionDraft
  /** The warning that was overridden: another customer or allergy is asked about again. */
  allergyOverrideKey?: string
  /** What was authorised; the host knows by whom. */
  dispensingAuthorization?: string
  order?: ActiveDiningOrder
}

export interface Patient {
  /** None without a record here. */
  id?: number
  name?: string
}

export interface CartLine {
  productId: number
  variantId?: number
  categoryId?: number
  productName: string
  variantName?: string
  sku?: string
  barcode?: string
  image?: string
  quantity: number
  /** Part of the quantity that the kitchen has. */
  sentQuantity: number
  unitSymbol?: string
  allowDecimals: boolean
  /** Without tax. */
  unitPrice: number
  /** In percent. */
  taxRate: number
  priceTypeId: number
  priceTypeName: string
  notes?: string
  /** Part of the quantity that a renewal has put in: its boxes are still scanned as they come from the shelf. */
  unscanned?: number
  /** What was agreed in a quote stays a line of its own. */
  quoteItemId?: number
}

/** Whose insurance, prescription and allergies count. */
export const patientOf = ({ patient, customerId, customerName }: Cart): Patient =>
  patient ?? { id: customerId, name: customerName }

/** Lines of the same article are one. */
export const isSameArticle =
  (one: Pick<CartLine, 'productId' | 'variantId' | 'priceTypeId' | 'notes' | 'quoteItemId'>) => (other: typeof one) =>
    one.productId === other.productId &&
    one.variantId === other.variantId &&
    one.priceTypeId === other.priceTypeId &&
    (one.notes ?? '') === (other.notes ?? '') &&
    one.quoteItemId === other.quoteItemId

/** Whatever its price type and its note. */
export const isSameProduct =
  (one: Pick<CartLine, 'productId' | 'variantId'>) =>
  (other: typeof one): boolean =>
    one.productId === other.productId && one.variantId === other.variantId

/** What a promotion takes off the cart. */
export interface PromotionChoice {
  rule: PromotionRule
  value: number
}

export const emptyCart = (key: string): Cart => ({
  key,
  items: [],
  priceTypeId: 1,
  discountPercent: 0,
  discountAmount: 0,
  promotions: [],
})

export interface Priced extends Pick<CartLine, 'quantity' | 'unitPrice' | 'taxRate'> {
  /** Of a price that was told with its tax: worked out anew, it may be a franc off. */
  taxAmount?: number
}

export const lineSubtotal = ({ quantity, unitPrice }: Pick<CartLine, 'quantity' | 'unitPrice'>) =>
  roundHalfAway(quantity * unitPrice)
export const lineTax = (line: Priced) => line.taxAmount ?? taxOn(lineSubtotal(line), line.taxRate)
export const lineTotalWithTax = (line: Priced) => lineSubtotal(line) + lineTax(line)

export const unsentQuantity = ({ quantity, sentQuantity }: CartLine) =>
  Math.max(0, roundTo3Decimals(quantity - sentQuantity))

type Lines = { items: Priced[] }

export const cartSubtotal = ({ items }: Lines) => sum(items.map(lineSubtotal))
export const cartTaxTotal = ({ items }: Lines) => sum(items.map(lineTax))

type Discounted = Lines & Pick<Cart, 'discountPercent' | 'discountAmount' | 'discountedSubtotal'>

/** A percentage counts before an amount, on the price without tax. Neither takes more than there is to pay. */
export function manualDiscount(cart: Discounted): number {
  const { discountPercent, discountAmount, discountedSubtotal } = cart
  const subtotal = cartSubtotal(cart)
  const part = discountedSubtotal ? Math.min(1, subtotal / discountedSubtotal) : 1
  const discount = discountPercent > 0 ? subtotal * (discountPercent / 100) : discountAmount * part
  return Math.min(Math.max(0, roundHalfAway(discount)), subtotal + cartTaxTotal(cart))
}

/** The price of a quote has been agreed: none is added to it without its code. The duty fee is paid in full. */
export function promotionItems({ items }: Pick<Cart, 'items'>, code: string | null): PromotionItem[] {
  const isLeftOut = ({ sku, quoteItemId }: CartLine) =>
    sku === dutyFeeSku || (code === null && quoteItemId !== undefined)
  return items.map(line => ({
    productId: line.productId,
    categoryId: line.categoryId ?? null,
    subtotal: isLeftOut(line) ? 0 : lineSubtotal(line),
  }))
}

/** Only one promotion counts: the one that is worth most, the newest among equals. */
export function bestPromotion(cart: Pick<Cart, 'items' | 'promotions' | 'promoCode'>): PromotionChoice | undefined {
  const { promotions, promoCode } = cart
  let best: PromotionChoice | undefined
  for (const rule of promotions) {
    if (rule.code !== null && rule.code !== promoCode) continue
    const value = discountFor(rule, promotionItems(cart, rule.code))
    if (value > (best?.value ?? 0)) best = { rule, value }
  }
  return best
}

/** Fills what the manual discount has left. */
export function promotionDiscount(cart: Cart): number {
  const left = cartSubtotal(cart) + cartTaxTotal(cart) - manualDiscount(cart)
  return Math.min(bestPromotion(cart)?.value ?? 0, left)
}

export const discountTotal = (cart: Cart) => manualDiscount(cart) + promotionDiscount(cart)

export const cartTotal = (cart: Cart) => Math.max(0, cartSubtotal(cart) + cartTaxTotal(cart) - discountTotal(cart))

/** Whole pieces one by one; what is weighed or measured counts once. */
export const articleCount = ({ items }: Pick<Cart, 'items'>) =>
  sum(items.map(({ allowDecimals, quantity }) => (allowDecimals ? 1 : roundHalfAway(quantity))))

/** All lines of a product together, whatever their variant, price or note. */
export function quantitiesByProduct({ items }: { items: Pick<CartLine, 'productId' | 'quantity'>[] }) {
  const quantities = new Map<number, number>()
  for (const { productId, quantity } of items) quantities.set(productId, (quantities.get(productId) ?? 0) + quantity)
  return quantities
}
