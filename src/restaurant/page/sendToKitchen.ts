import { unsentQuantity } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { saveActiveDiningOrder } from '../../cart/page/diningOrder'
import { useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { showAppSnack } from '../../ui/showAppSnack'
import { printStationTickets } from './printStationTickets'

let isSending = false

/** Kitchen and bar get what is new in the order. Pressed again meanwhile, nothing. */
export async function sendToKitchen(): Promise<void> {
  if (isSending) return
  isSending = true
  await inTurn(sendNew).catch(showFailure)
  isSending = false
}

async function sendNew(): Promise<void> {
  await saveActiveDiningOrder()
  const { order, items } = useCart.getState()
  if (!order) return
  if (!items.some(line => unsentQuantity(line) > 0)) return showAppSnack('Rien de nouveau à envoyer en cuisine')
  const sending = host.dining.sendNew(order.id)
  const { printed, failed, error, page } = await printStationTickets(sending, 'Envoi des bons…')
  if (page) await host.dining.confirmSent(order.id, page.dishes)
  // Answers what the kitchen has from now on.
  await saveActiveDiningOrder()
  if (failed.length > 0) {
    const message = `Bon ${failed.join(' et ')} non imprimé (${error}) : vérifiez l'imprimante puis renvoyez.`
    showAppSnack(message, { error: true })
  } else if (printed.length > 0) showAppSnack(`Envoyé : ${printed.join(' et ')}`)
  else showAppSnack('Noté : ces articles sont servis directement (pas de bon)')
}
