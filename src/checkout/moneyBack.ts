import { amountTolerance, totalOf } from '../common/amounts'
import { formatMoney } from '../common/format'
import type { PaymentMethod } from '../data/db/tables'
import type { SaleDetails } from './host/SaleRepository'
import { isCreditNotePayment, isInsurerPayment } from './insurerParts'

/** What a customer gets back by one means. */
export interface MoneyBack {
  method: string
  amount: number
  /** Who has the drawer that cash comes out of; null when none is open for it. */
  drawerOf?: string | null
  /** What that drawer hasn't got of it: whoever lends it the rest has to enter that. */
  lacking?: number
}

export const cashFrom = (drawerOf: string | null, held: number, amount: number): MoneyBack => ({
  method: 'Espèces',
  drawerOf,
  amount,
  lacking: drawerOf !== null && held < amount ? amount - Math.max(0, held) : undefined,
})

/** What is paid back in cash of a cancelled sale: the customer has the change already. */
export function cashBack({ sale, payments }: Pick<SaleDetails, 'sale' | 'payments'>): number {
  const inCash = payments.filter(({ method }) => isPaidBackInCash(method)).map(({ payment }) => payment)
  return totalOf(inCash) - sale.changeAmount
}

/** By the method of each payment, those of insurers left out. */
export function otherMoneyBack({ payments }: Pick<SaleDetails, 'payments'>): MoneyBack[] {
  const amounts = new Map<string, number>()
  for (const line of payments) {
    const { name } = line.method
    if (!isInsurerPayment(line) && !isPaidBackInCash(line.method))
      amounts.set(name, (amounts.get(name) ?? 0) + line.payment.amount)
  }
  return [...amounts].map(([method, amount]) => ({ method, amount })).filter(({ amount }) => amount > amountTolerance)
}

/** What goes back by Wave, card and the like. */
export const sentBack = ({ payments }: Pick<SaleDetails, 'payments'>): MoneyBack[] =>
  otherMoneyBack({ payments: payments.filter(line => !isCreditNotePayment(line)) })

/** By which means a refund goes back that isn't paid out of the drawer: a credit note that has paid is. */
export const otherMeans = (details: Pick<SaleDetails, 'payments'>): string =>
  sentBack(details)
    .map(({ method }) => method)
    .join(', ')

/** The advance on a repair was cash, and a change voucher that has paid is spent. */
const isPaidBackInCash = ({ isCash, slug }: PaymentMethod) => isCash || slug === 'acompte' || slug === 'olvex-monnaie'

/** "Espèces (caisse : Awa)". */
export function meansOf({ method, drawerOf, lacking }: MoneyBack): string {
  if (drawerOf === undefined) return method
  const drawer = drawerOf === null ? 'aucune caisse ouverte' : `caisse : ${drawerOf}`
  return `${method} (${drawer}${lacking ? `, où il manque ${formatMoney(lacking)}` : ''})`
}

export const moneyBackText = (moneyBack: MoneyBack[]): string =>
  moneyBack.length > 0
    ? `À rendre au client : ${moneyBack.map(part => `${meansOf(part)} ${formatMoney(part.amount)}`).join(' ; ')}`
    : 'Rien à rendre au client'
