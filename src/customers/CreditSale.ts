import { formatDate, formatMoney } from '../common/format'
import type { Sale } from '../data/db/tables'

/** A sale that isn't paid whole. */
export interface CreditSale
  extends Pick<Sale, 'id' | 'reference' | 'customerId' | 'total' | 'dueAmount' | 'createdAt'> {
  /** Without the change that was given back. */
  paidAmount: number
  /** 30 days after the sale when none was set. */
  dueDate: Date
  customerName: string | null
}

/** What all of them come to. */
export interface CreditSummary {
  count: number
  total: number
}

const day = 24 * 3600 * 1000

/** Whole days of 24 hours until now. */
export const daysSince = (moment: Date) => Math.trunc((Date.now() - moment.getTime()) / day)

/** What a message to a customer says of the shop. */
export interface ShopContact {
  name: string
  phone: string | null
}

/** `sales` are the customer's, oldest first. */
export function creditReminderText(customerName: string | null, shop: ShopContact, sales: CreditSale[]): string {
  const [oldest] = sales
  if (!oldest) return ''
  const name = customerName?.trim()
  const owed = formatMoney(sales.reduce((sum, { dueAmount }) => sum + dueAmount, 0))
  const reminder = `Petit rappel de *${shop.name}* : il reste *${owed}* à régler sur`
  const age = daysSince(oldest.createdAt)
  const lines = [
    name ? `Bonjour ${name},` : 'Bonjour,',
    '',
    ...(sales.length === 1
      ? [`${reminder} votre achat du ${formatDate(oldest.createdAt)} (ticket ${oldest.reference}).`]
      : [`${reminder} vos achats :`, '', ...sales.map(reminderLine)]),
    ...(age >= 30 ? ['', `Ce crédit date de ${age} jours.`] : []),
    '',
    'Vous pouvez passer à la pharmacie ou régler par mobile money. Merci de votre confiance ! 🙏',
    shop.phone?.trim() ? `${shop.name} · Tél. ${shop.phone.trim()}` : '',
  ]
  return lines.join('\n').trim()
}

const reminderLine = ({ createdAt, reference, dueAmount }: CreditSale) =>
  `• ${formatDate(createdAt)} (${reference}) : ${formatMoney(dueAmount)}`
