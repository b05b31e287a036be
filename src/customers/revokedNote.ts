import { formatMoney } from '../common/format'

/** The reference of a payment that was taken back: it stays where it was entered, at nothing. */
export const revokedNote = ({ reference, amount }: { reference: string | null; amount: number }) =>
  [reference, `Annulé : ${formatMoney(amount)}`].filter(Boolean).join(' · ')
