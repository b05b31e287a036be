import type { PaymentMethod } from '../data/db/tables'

/** A change voucher is redeemed with the sale that it pays: here no money would move. */
export const paysCredit = ({ isActive, slug }: PaymentMethod) => isActive && slug !== 'olvex-monnaie'

/** Cash that is taken without an open till would be expected in no drawer. */
export const cashFault = ({ isCash }: PaymentMethod, hasOpenTill: boolean) =>
  isCash && !hasOpenTill ? 'Ouvrez la caisse pour encaisser des espèces' : undefined
