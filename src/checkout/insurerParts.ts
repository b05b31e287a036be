import type { SaleDetails } from './host/SaleRepository'

type Paid = Pick<SaleDetails, 'payments'>

/** Insurers pay by a method of their own. */
export const isInsurerPayment = ({ method }: SaleDetails['payments'][number]) => method.slug === 'tiers-payant'

/** What insurers have paid of a sale, by the name of their contract. */
export const insurerParts = ({ payments }: Paid) =>
  payments
    .filter(isInsurerPayment)
    .map(({ payment, method }) => ({ name: payment.reference ?? method.name, amount: payment.amount }))

/** The methods that the customer has paid by, each once. */
export const customersMethods = ({ payments }: Paid) => [
  ...new Set(payments.filter(line => !isInsurerPayment(line)).map(({ method }) => method.name)),
]
