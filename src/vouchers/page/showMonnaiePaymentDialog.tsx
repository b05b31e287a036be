import { host } from '../../link/page/host'
import { showDialog } from '../../ui/showDialog'
import { MonnaiePaymentDialog } from './MonnaiePaymentDialog'

/** The cart for which the cashier last gave up waiting. */
let givenUp: string | undefined

/** Has the customer pay a part of the cart through the service; true when that is done. */
export async function showMonnaiePaymentDialog(cartKey: string, amount: number): Promise<boolean> {
  const request = await host.monnaie.requestPayment(cartKey, amount)
  const isPaid = await showDialog<boolean>(close => <MonnaiePaymentDialog request={request} close={close} />)
  givenUp = isPaid ? undefined : cartKey
  return isPaid === true
}

/** The customer may have confirmed after all: the host then takes no other money for it. Other sales don't wait. */
export async function lookForLatePayment(cartKey: string): Promise<void> {
  if (givenUp === cartKey) await host.monnaie.paidFor(cartKey).catch(() => undefined)
}
