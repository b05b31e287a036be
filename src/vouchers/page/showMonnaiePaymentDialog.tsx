import { host } from '../../link/page/host'
import { showDialog } from '../../ui/showDialog'
import { MonnaiePaymentDialog } from './MonnaiePaymentDialog'

/** Has the customer pay a part of the cart through the service; true when that is done. */
export async function showMonnaiePaymentDialog(cartKey: string, amount: number): Promise<boolean> {
  const request = await host.monnaie.requestPayment(cartKey, amount)
  const isPaid = await showDialog<boolean>(close => <MonnaiePaymentDialog request={request} close={close} />)
  return isPaid === true
}
