import { useCart } from '../../cart/page/useCart'
import { host, recordUnder } from '../../link/page/host'
import { untilAnswered } from '../../link/page/recordHeard'
import { lookForLatePayment } from '../../vouchers/page/showMonnaiePaymentDialog'
import type { Question } from '../Question'
import type { SaleAnswer } from '../SaleAnswer'
import type { Tender } from '../Tender'
import { answerQuestions } from './answers'

/**
 * Records the sale in the cart, whatever happens to the link meanwhile. Gives the open question that stopped it; a
 * refusal is thrown.
 */
export async function commitSale(tender: Tender): Promise<SaleAnswer | Question> {
  await lookForLatePayment(useCart.getState().key)
  const cart = useCart.getState()
  try {
    return await recordUnder(cart.key).sales.record(cart, tender)
  } catch (error) {
    const { name } = error as Error
    if (name === 'Unanswered') return (await answerQuestions(tender)) ?? commitSale(tender)
    if (name !== 'LinkLost') throw error
    // Nobody knows whether it was recorded until the host has said so.
    const sold = await untilAnswered(() => host.sales.soldAs(cart.key))
    if (!sold) throw error
    return sold
  }
}
