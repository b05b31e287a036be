import { formatMoney } from '../../common/format'
import type { Supplier } from '../../data/db/tables'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { type Reception, receptionTotal } from '../Reception'

/** What had been entered of a delivery that is being corrected. */
export interface EnteredPayment {
  total: number
  /** At once; none when nothing was. */
  handedOver?: number
  supplierId: number | null
  /** To this supplier. */
  paidSince: number
}

/**
 * What the supplier has got already: since the delivery that is being corrected, or too much for others. What was handed
 * over at once stays paid, whatever credit the right supplier gives.
 */
export function paidBefore(reception: Reception, credit: number, entered?: EnteredPayment) {
  if (entered?.supplierId === reception.supplierId) return { label: 'Payé depuis', amount: entered.paidSince }
  const isHandedOver = entered?.handedOver !== undefined && reception.payment === 'all'
  return { label: 'Avoir du fournisseur', amount: isHandedOver ? 0 : credit }
}

/** Says where the money stays that was paid before anybody saw that the goods are from somebody else. */
export function paidToAnother(
  { supplierId }: Reception,
  suppliers: Pick<Supplier, 'id' | 'name'>[],
  entered: EnteredPayment,
): string | undefined {
  const payee = suppliers.find(({ id }) => id === entered.supplierId)
  if (!payee || payee.id === supplierId || entered.paidSince === 0) return undefined
  const { name } = payee
  return `Les ${formatMoney(entered.paidSince)} payés depuis restent chez ${name}. Si le bon fournisseur les a reçus, annulez ensuite ce paiement sur la page de ${name}.`
}

/** What has been paid before isn't paid once more. */
export function withoutPaidBefore(reception: Reception, paidBefore: number): Reception {
  if (reception.payment !== 'all' || reception.supplierId === null || paidBefore === 0) return reception
  const partPaid = Math.max(0, receptionTotal(reception.lines) - paidBefore)
  return { ...reception, payment: partPaid > 0 ? 'partial' : 'credit', partPaid }
}

/** More than the goods have turned out to cost may have been paid for them in part, too. */
export function withCredit(reception: Reception): Reception {
  const { supplierId, payment, partPaid, lines } = reception
  const isCredit = supplierId !== null && payment === 'partial' && partPaid > receptionTotal(lines)
  return isCredit ? { ...reception, payment: 'all', handedOver: partPaid } : reception
}

/** Asks what was handed over where the goods come to another sum; none when the user thought better of it. */
export async function correctedPayment(
  { supplierId, payment, lines, handedOver }: Reception,
  entered: EnteredPayment,
): Promise<Partial<Reception> | undefined> {
  const total = receptionTotal(lines)
  const isSettled = supplierId === null || payment !== 'all' || handedOver !== undefined
  if (isSettled || entered.handedOver === undefined) return {}
  const paid = total === entered.total ? Math.max(total, entered.handedOver) : await askPaid(entered.handedOver, total)
  if (paid === undefined) return undefined
  return paid < total ? { payment: 'partial', partPaid: paid } : { handedOver: paid }
}

async function askPaid(before: number, now: number): Promise<number | undefined> {
  if (before === now) return now
  const [old, right] = [before, now].map(formatMoney)
  const rest = before > now ? 'la différence reste à votre crédit chez le fournisseur' : 'la différence lui reste due'
  return showChoiceDialog(
    'Combien a vraiment été payé ?',
    [
      { label: 'Retour', variant: 'ghost' },
      { label: old!, variant: 'secondary', answer: before },
      { label: right!, variant: 'secondary', answer: now },
    ],
    `${old} sont notés payés pour cette réception, qui revient maintenant à ${right}.\n\nSi le fournisseur a bien reçu ${old}, ${rest}. S'il a reçu ${right}, la caisse qui a payé est corrigée aussi, sauf si elle est déjà fermée : notez alors à la caisse l'argent qui est rendu ou remis aujourd'hui.`,
  )
}
