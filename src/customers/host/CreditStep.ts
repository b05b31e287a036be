import { authoriserOf } from '../../auth/host/demandRight'
import type { Question } from '../../checkout/Question'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import type { AppPermission } from '../../common/AppPermission'
import { formatMoney } from '../../common/format'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { creditReasons } from '../CreditSituation'
import { CreditService } from './CreditService'

/** Asks who may leave a part of the sale on the customer's account, and for more than that when it is risky. */
export class CreditStep implements SaleStep {
  private readonly credits: CreditService

  constructor(db: AppDatabase) {
    this.credits = new CreditService(db)
  }

  question({ cart, tender, credit }: SaleInHand): Question | undefined {
    const { customerId, customerName = 'le client' } = cart
    if (credit <= 0 || customerId === undefined) return undefined
    // What a manager allows one customer isn't for the next one who is chosen.
    const key = `${cart.key} ${customerId}`
    const right = (right: AppPermission, action: string): Question | undefined =>
      authoriserOf(right, { key, amount: credit }) ? undefined : { kind: 'right', right, action, amount: credit, key }

    const amount = formatMoney(credit)
    const mayOwe = right('pos.credit_sale', `Crédit de ${amount} pour ${customerName}`)
    if (mayOwe) return mayOwe
    const reasons = creditReasons(this.credits.situation(customerId), credit)
    if (reasons.length === 0) return undefined
    const risk = reasons.join(' ')
    if (tender?.acceptedCredit !== risk) return { kind: 'credit', reasons }
    return right('credits.override', `Crédit de ${amount} malgré : ${risk}`)
  }
}
