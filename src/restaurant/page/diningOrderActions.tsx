/*
 * Changes the covers of the order in the cart, moves it to another table or cancels it. Each
 * action goes through `withOrder`, which reads the order from the cart at the moment of the press
 * and shows any failure. The actions ask first and call the host afterwards, so leaving a dialog
 * changes nothing. Cancelling also involves a permission, the cart and the kitchen's tickets, tied
 * together by one recording.
 */
import { requirePermission } from '../../auth/page/authorisePermission'
import { inTurn } from '../../cart/page/addToCart'
import { saveActiveDiningOrder } from '../../cart/page/diningOrder'
import { clearCart, useCart } from '../../cart/page/useCart'
import { host, startRecording } from '../../link/page/host'
import { queries } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { fromHere, go } from '../../ui/navigation'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import type { ActiveDiningOrder } from '../ActiveDiningOrder'
import { showCoversDialog } from './CoversDialog'
import { chooseFreeTable } from './FreeTableDialog'
import { followCancellation } from './printStationTickets'
import { diningRoom } from './useDiningRoom'

/** Does something with the order in the cart, and says why when it can't be done. */
const withOrder = (act: (order: ActiveDiningOrder) => Promise<void>) => () => {
  // Without an order in the cart the press does nothing.
  const { order } = useCart.getState()
  if (order) act(order).catch(showFailure)
}

export const changeOrderCovers = withOrder(async ({ id, label, covers }) => {
  // An order without covers has 0, for which the dialog proposes 2. Undefined means that no number
  // was chosen, and the old one stays.
  const chosen = await showCoversDialog(label, covers || 2)
  if (chosen !== undefined) await host.dining.setCovers(id, chosen)
})

export const transferActiveOrder = withOrder(async ({ id, label }) => {
  const { tables } = await queries.fetchQuery(diningRoom)
  const table = await chooseFreeTable(tables.filter(({ order }) => !order))
  if (!table) return
  // The cart is saved before the host moves the order to the other table.
  await saveActiveDiningOrder()
  await host.dining.transferOrder(id, table.id)
  showAppSnack(`${label} → Table ${table.name}`)
})

export const cancelActiveOrder = withOrder(async ({ id, label }) => {
  const hasSentDishes = useCart.getState().items.some(({ sentQuantity }) => sentQuantity > 0)
  const isSure = await showConfirmDialog({
    title: `Annuler ${label} ?`,
    message: hasSentDishes
      ? "Des plats sont déjà partis en cuisine : un bon d'annulation sera imprimé."
      : 'La commande est supprimée et la table libérée.',
    confirm: 'Annuler la commande',
    danger: true,
  })
  if (!isSure) return
  const leadOn = fromHere()
  const recording = startRecording()
  // The same key goes with the permission and later finds the cancellation's tickets.
  const { key } = recording
  const action = `Annuler la commande ${label} (plats déjà envoyés)`
  // Asked for outside `inTurn`, so waiting for the permission doesn't hold up other work on the
  // cart. A refusal leaves order and cart as they are.
  if (hasSentDishes && !(await requirePermission('restaurant.void_sent', action, key))) return
  const isKitchenTold = await inTurn(async () => {
    await saveActiveDiningOrder()
    const isKitchenTold = await recording.dining.cancelOrder(id)
    // Comes after the host's answer: if cancelling fails, the cart keeps the order.
    clearCart()
    return isKitchenTold
  })
  if (isKitchenTold) await followCancellation(key, "Bons d'annulation…")
  showAppSnack(`${label} annulée`)
  leadOn(() => go('/tables'))
})
