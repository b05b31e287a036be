import type { PaymentMethod } from '../data/db/tables'

/** A change voucher is redeemed with the sale that it pays: here no money would move. */
export const paysCredit = ({ isActive, slug }: PaymentMethod) => isActive && slug !== 'olvex-monnaie'
