import { totalOf } from '../common/amounts'
import type { SaleDetails } from './host/SaleRepository'

type Paid = Pick<SaleDetails, 'payments'>

/** Insurers pay by a method of their own. */
export const isInsurerPayment = ({ method }: SaleDetails['payments'][number]) => method.slug === 'tiers-payant'

/** What insurers pay of a sale, by the name of their contract. One that has refused all of it pays nothing. */
export const insurerParts = ({ payments }: Paid) =>
  payments
    .filter(line => isInsurerPayment(line) && line.payment.amount > 0)
    .map(({ payment, method }) => ({ name: payment.reference ?? method.name, amount: payment.amount }))

/** What credit notes of the customer have paid of it. */
export const creditNotePart = ({ payments }: Paid) =>
  totalOf(payments.filter(isCreditNotePayment).map(({ payment }) => payment))

export const isCreditNotePayment = ({ method }: SaleDetails['payments'][number]) => method.slug === 'avoir'

/** What the customer has paid of it. */
export const paidTotal = (details: SaleDetails) =>
  insurerParts(details).reduce((paid, { amount }) => paid - amount, details.sale.paidAmount)

/** The methods that the customer has paid by, each once. */
export const customersMethods = ({ payments }: Paid) => [
  ...new Set(
    payments.filter(line => !isInsurerPayment(line) && line.payment.amount > 0).map(({ method }) => method.name),
  ),
]
