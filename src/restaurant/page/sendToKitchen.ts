import { unsentQuantity } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { saveDiningOrder } from '../../cart/page/diningOrder'
import { useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { showAppSnack } from '../../ui/showAppSnack'
import { printStationTickets } from './printStationTickets'

/** Kitchen and bar get what is new in the order. */
export const sendToKitchen = () => inTurn(sendNew).catch(showFailure)

async function sendNew(): Promise<void> {
  const cart = useCart.getState()
  if (!cart.order) return
  const dishes = cart.items.flatMap(line => {
    const quantity = unsentQuantity(line)
    return quantity > 0 ? { ...line, quantity } : []
  })
  if (dishes.length === 0) return showAppSnack('Rien de nouveau à envoyer en cuisine')
  const { printed, failed, error, document } = await printStationTickets(host.dining.sendNew(cart), 'Envoi des bons…')
  if (document) await host.dining.confirmSent(cart.order.id, dishes)
  // Answers what the kitchen has from now on.
  await saveDiningOrder()
  if (failed.length > 0) {
    const message = `Bon ${failed.join(' et ')} non imprimé (${error}) : vérifiez l'imprimante puis renvoyez.`
    showAppSnack(message, { error: true })
  } else if (printed.length > 0) showAppSnack(`Envoyé : ${printed.join(' et ')}`)
  else showAppSnack('Noté : ces articles sont servis directement (pas de bon)')
}
