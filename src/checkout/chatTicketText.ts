/*
 * Puts a sale into a chat message line by line: heading, articles, figures, then payments and
 * thanks, and last the shop's address and phone. Lines that don't apply are left in the list as
 * false or undefined and dropped at the end, while empty strings stay as blank lines. For a
 * cancelled sale a single blank line replaces the whole payment part.
 */
import { formatDate, formatMoney, formatQuantity, formatTime } from '../common/format'
import type { DocumentHeader } from '../settings/host/ShopIdentity'
import type { SaleDetails } from './host/SaleRepository'
import { customersMethods, insurerParts, paidTotal } from './insurerParts'
import { takenBack } from './saleFigures'

/** A part of the change that the customer claims by telephone. */
interface ChangeVoucher {
  amount: number
  link: string
}

type Shop = Pick<DocumentHeader, 'name' | 'address' | 'phone'>

/** The ticket of a sale as a chat message, where a text between asterisks is bold. */
export function chatTicketText(details: SaleDetails, shop: Shop, voucher?: ChangeVoucher): string {
  const { sale, items } = details
  const isCancelled = sale.status === 'cancelled'
  // A missing or blank value ends up undefined or empty, and is left out of the last line along
  // with its separator.
  const [address, phone] = [shop.address?.trim(), shop.phone?.trim()]
  const lines = [
    isCancelled && 'ANNULÉE',
    `*${shop.name}*`,
    `Ticket ${sale.reference} du ${formatDate(sale.createdAt)} à ${formatTime(sale.createdAt)}`,
    '',
    ...items.map(
      ({ quantity, productName, subtotal }) =>
        `${formatQuantity(quantity)} × ${productName} : ${formatMoney(subtotal)}`,
    ),
    '',
    sale.discountAmount > 0 && `Remise : -${formatMoney(sale.discountAmount)}`,
    sale.taxAmount > 0 && `Taxes : ${formatMoney(sale.taxAmount)}`,
    `*Total : ${formatMoney(sale.total)}*`,
    ...(isCancelled ? [''] : paymentLines(details, voucher)),
    [address, phone && `Tél. ${phone}`].filter(Boolean).join(' · '),
  ]
  // Testing for strings rather than for truth keeps the blank lines. Trimming the end removes the
  // empty last line of a shop without address or phone.
  return lines
    .filter(line => typeof line === 'string')
    .join('\n')
    .trimEnd()
}

function paymentLines(details: SaleDetails, voucher?: ChangeVoucher) {
  const { sale, refunded } = details
  const paid = paidTotal(details)
  const methods = customersMethods(details).join(', ')
  // What is handed over in cash: a change of 1500 with a voucher of 500 leaves 1000. When the
  // voucher takes it all, only the voucher's line appears.
  const change = sale.changeAmount - (voucher?.amount ?? 0)
  const returned = takenBack(details)
  return [
    ...insurerParts(details).map(({ name, amount }) => `${name} : -${formatMoney(amount)}`),
    paid > 0 && `Payé${methods && ` (${methods})`} : ${formatMoney(paid)}`,
    sale.changeAmount > 0 && change > 0 && `Monnaie rendue : ${formatMoney(change)}`,
    sale.changeAmount > 0 &&
      voucher &&
      `🪙 *Votre monnaie Olvex : ${formatMoney(voucher.amount)}* — récupérez-la sur votre numéro : ${voucher.link}`,
    returned > 0 && `Articles rendus : -${formatMoney(returned)}`,
    refunded > 0 && `Rendu ou en avoir : ${formatMoney(refunded)}`,
    sale.dueAmount > 0 && `*Reste à payer : ${formatMoney(sale.dueAmount)}*`,
    '',
    'Merci pour votre achat ! 🙏',
  ]
}
