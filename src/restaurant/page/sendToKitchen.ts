/*
 * Sends the dishes the kitchen doesn't have yet, either on request or just before payment. Both
 * ways end in `sendNew`, which saves the order, has the tickets printed and tells the user how it
 * went. It expects its caller to hold the cart's turn: `sendToKitchen` takes it, while
 * `offerToSend` is called with it.
 */
import { unsentQuantity } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { saveActiveDiningOrder } from '../../cart/page/diningOrder'
import { useCart } from '../../cart/page/useCart'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { queries } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { showAppSnack } from '../../ui/showAppSnack'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { stationForCategory } from '../RestaurantSettings'
import { printStationTickets } from './printStationTickets'
import { restaurantSettings } from './useRestaurantSettings'

/**
 * Shared by all callers of `sendToKitchen`, so a second press isn't queued behind the first.
 */
let isSending = false

/** Kitchen and bar get what is new in the order. Pressed again meanwhile, nothing. */
export async function sendToKitchen(): Promise<void> {
  if (isSending) return
  isSending = true
  // The failure is caught here so that the flag is lowered again; otherwise later presses would be
  // ignored.
  await inTurn(sendNew).catch(showFailure)
  isSending = false
}

/** What is paid for has to be cooked. True when nothing stands against the payment, which has the cart's turn. */
export async function offerToSend(): Promise<boolean> {
  const { order, items } = useCart.getState()
  if (!order) return true
  const settings = await queries.ensureQueryData(restaurantSettings)
  // Dishes whose category has no station need no ticket, so they don't hold up the payment.
  const waiting = items
    .map(line => ({ ...line, quantity: unsentQuantity(line) }))
    .filter(({ quantity, categoryId }) => quantity > 0 && stationForCategory(settings, categoryId) !== 'none')
  if (waiting.length === 0) return true
  const isSent = await showChoiceDialog(
    "Ces plats n'ont pas été envoyés en cuisine",
    [
      { label: 'Payer sans envoyer', variant: 'ghost', answer: false },
      { label: 'Envoyer et payer', answer: true },
    ],
    waiting.map(({ quantity, productName }) => `${formatQuantity(quantity)} × ${productName}`).join('\n'),
  )
  // Sending lets the payment go on if no ticket failed, and paying without sending answers true. A
  // dialog left without an answer gives false and stops the payment. `sendNew` is called directly,
  // since queueing it would wait for the turn this call already has.
  return isSent ? sendNew() : isSent === false
}

/** False when somebody has to look after a ticket. */
async function sendNew(): Promise<boolean> {
  await saveActiveDiningOrder()
  // Read after saving, so it sees the cart as the saving left it.
  const { order, items } = useCart.getState()
  if (!order) return false
  if (!items.some(line => unsentQuantity(line) > 0)) {
    showAppSnack('Rien de nouveau à envoyer en cuisine')
    return true
  }
  const sending = host.dining.sendNew(order.id)
  const { printed, failed, error, page } = await printStationTickets(sending, 'Envoi des bons…')
  // Tickets printed by this page are confirmed after the printing; if that throws, this line isn't
  // reached and nothing is confirmed.
  if (page) await host.dining.confirmSent(order.id, page.dishes)
  // Answers what the kitchen has from now on.
  await saveActiveDiningOrder()
  if (failed.length > 0) {
    const message = `Bon ${failed.join(' et ')} non imprimé (${error}) : vérifiez l'imprimante puis renvoyez.`
    showAppSnack(message, { error: true })
  } else if (printed.length > 0) showAppSnack(`Envoyé : ${printed.join(' et ')}`)
  else showAppSnack('Noté : ces articles sont servis directement (pas de bon)')
  // Also true when no ticket was needed at all.
  return failed.length === 0
}
