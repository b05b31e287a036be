/*
 * Lays out the tickets of a dining order as lists of lines, without printing them. One builder
 * serves the stations, for dishes to prepare or to forget, and shows no prices; the other makes
 * the bill from a cart. Both share the small helpers for names, centred text and the waiter, and
 * stamp the ticket with the time at which it is built. Optional parts are spread in as arrays, so
 * an absent one leaves no blank line.
 */
import {
  bestPromotion,
  type Cart,
  type CartLine,
  cartTotal,
  lineTotalWithTax,
  manualDiscount,
  promotionDiscount,
} from '../cart/Cart'
import { promotionLabel } from '../cart/promotionLabel'
import { formatDateTime, formatMoney, formatQuantity, formatTime, plural } from '../common/format'
import { roundHalfAway } from '../common/roundHalfAway'
import type { TicketLine } from '../printing/TicketLine'
import type { ActiveDiningOrder } from './ActiveDiningOrder'
import { type Station, stationLabel } from './RestaurantSettings'

/**
 * Just what a kitchen ticket needs of a line; whole cart lines fit as well.
 */
type Dish = Pick<CartLine, 'productName' | 'variantName' | 'quantity' | 'notes'>

const rule: TicketLine = { kind: 'rule' }
/**
 * The look is spread last, so what it sets wins over the defaults.
 */
const centered = (text: string, look: object = {}): TicketLine => ({ kind: 'text', text, centered: true, ...look })
const nameOf = ({ productName, variantName }: Dish) => (variantName ? `${productName} (${variantName})` : productName)

/** What a station has to prepare or, of a cancellation, to forget. */
export function buildKitchenTicketLines(
  dishes: Dish[],
  { label, number, covers, waiterName, notes }: ActiveDiningOrder,
  station: Station,
  isCancellation: boolean,
): TicketLine[] {
  // False when there are no covers, as for a delivery, or on a cancellation; the filter on the
  // heading below drops it.
  const guests = covers > 0 && !isCancellation && `${covers} couv.`
  // A note about the order matters to those who prepare it, so a cancellation goes without. One of
  // blanks alone becomes empty and prints nothing.
  const orderNote = isCancellation ? undefined : notes?.trim()
  return [
    isCancellation
      ? centered('*** ANNULATION ***', { bold: true, large: true })
      : centered(stationLabel(station).toUpperCase(), { bold: true }),
    centered(label, { large: true }),
    centered([`N° ${number}`, formatTime(new Date()), guests].filter(Boolean).join('  ·  ')),
    ...waiter(waiterName),
    rule,
    ...dishes.flatMap(dish => dishLines(dish, isCancellation ? '-' : '')),
    ...(orderNote ? [rule, { kind: 'text', text: `Note : ${orderNote}`, bold: true } as const] : []),
    rule,
  ]
}

const waiter = (name: string | null) => (name ? [centered(`Serveur : ${name}`, { small: true })] : [])

/**
 * The sign stands before the quantity: two cancelled pizzas read "-2 x Pizza". A dish's own note
 * is kept on cancellations too, which helps to tell apart two lines of the same dish.
 */
function dishLines(dish: Dish, sign: string): TicketLine[] {
  const note = dish.notes?.trim()
  const text = `${sign}${formatQuantity(dish.quantity)} x ${nameOf(dish)}`
  return [
    { kind: 'text', text, bold: true, large: true },
    ...(note ? [{ kind: 'text', text: `   >> ${note}`, bold: true } as const] : []),
  ]
}

/** What the guests are asked for, before they pay. */
export function buildBillTicketLines(
  cart: Cart,
  { label, number, covers, waiterName, notes }: ActiveDiningOrder,
  shopName: string,
): TicketLine[] {
  // The total comes from the cart's own reckoning, not from the rows printed. Discount and
  // promotion are worked out beside it just to be shown, and each gets a row when above zero.
  const [total, discount, promotion] = [cartTotal(cart), manualDiscount(cart), promotionDiscount(cart)]
  const row = (label: string, value: string, bold = false): TicketLine => ({ kind: 'labelValue', label, value, bold })
  return [
    centered(shopName, { bold: true, large: true }),
    centered('ADDITION', { bold: true }),
    centered(`${label}  ·  N° ${number}`),
    centered(
      [formatDateTime(new Date()), covers > 0 && `${covers} couvert${plural(covers)}`].filter(Boolean).join('  ·  '),
      {
        small: true,
      },
    ),
    ...waiter(waiterName),
    ...(notes ? [centered(notes, { bold: true })] : []),
    rule,
    ...cart.items.map(line =>
      row(`${formatQuantity(line.quantity)} x ${nameOf(line)}`, formatMoney(lineTotalWithTax(line))),
    ),
    rule,
    ...(discount > 0 ? [row('Remise', `-${formatMoney(discount)}`)] : []),
    ...(promotion > 0 ? [row(`Promo ${promotionLabel(bestPromotion(cart)!.rule)}`, `-${formatMoney(promotion)}`)] : []),
    row('TOTAL', formatMoney(total), true),
    ...(covers > 1 ? [row('Par personne', formatMoney(roundHalfAway(total / covers)))] : []),
    { kind: 'feed' },
    centered("Ceci n'est pas un reçu de paiement", { small: true }),
    centered('Merci de votre visite !'),
  ]
}
