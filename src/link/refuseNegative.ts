import { Refused } from './Refused'

/** The fields take no amount below zero, and the host none from whoever goes past them. */
export function refuseNegative(...amounts: (number | null | undefined)[]): void {
  if (amounts.some(amount => !((amount ?? 0) >= 0))) throw new Refused('Montant invalide')
}
