/*
 * Brings a dining order into the cart and leads to the till, whether it is new at a table, new at
 * the counter or already open. Each way first settles what becomes of a counter sale in the cart,
 * then asks for details if need be, and ends in `openDiningOrderInPos`. That function takes either
 * the id of an open order or the description of a new one.
 */
import { inTurn } from '../../cart/page/addToCart'
import { setCart, useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { queries } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { fromHere, go } from '../../ui/navigation'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import type { DiningTableStatus, NewDiningOrder } from '../DiningRoom'
import { showCounterOrderDialog } from './CounterOrderDialog'
import { showCoversDialog } from './CoversDialog'
import { restaurantSettings } from './useRestaurantSettings'

export async function openDiningTable({ table, order }: DiningTableStatus): Promise<void> {
  if (order) return openListedOrder(order.id)
  if (!(await confirmLeaveCurrentSale())) return
  const { askCovers } = await queries.ensureQueryData(restaurantSettings)
  // Proposes two guests, or one at a table with a single seat. When covers aren't asked for they
  // are 0, which still opens the order; undefined stops it.
  const covers = askCovers ? await showCoversDialog(`Table ${table.name}`, Math.min(table.seats, 2)) : 0
  if (covers !== undefined) await openDiningOrderInPos({ orderType: 'dine_in', tableId: table.id, covers })
}

export async function openListedOrder(id: number): Promise<void> {
  // The order is in the cart already, so opening it again would replace what the cart holds.
  if (useCart.getState().order?.id === id) return go('/pos')
  if (await confirmLeaveCurrentSale()) await openDiningOrderInPos(id)
}

export async function startCounterOrder(orderType: 'takeaway' | 'delivery'): Promise<void> {
  if (!(await confirmLeaveCurrentSale())) return
  const details = await showCounterOrderDialog(orderType)
  if (details) await openDiningOrderInPos({ orderType, ...details })
}

/** An order goes back to its place by itself; a sale of the counter has to be paused. */
async function confirmLeaveCurrentSale(): Promise<boolean> {
  // Read in turn, so that changes to the cart already under way are counted.
  const { order, items } = await inTurn(async () => useCart.getState())
  if (order || items.length === 0) return true
  return showConfirmDialog({
    title: 'Vente en cours',
    message: 'Le panier contient une vente au comptoir. La mettre en pause pour ouvrir cette commande ?',
    confirm: 'Mettre en pause',
  })
}

async function openDiningOrderInPos(wanted: number | NewDiningOrder): Promise<void> {
  const leadOn = fromHere()
  try {
    // The host gets the present cart along with the wanted order, and its answer replaces the
    // cart. On failure the cart isn't replaced and the page stays.
    await inTurn(async () => setCart(await host.dining.openOrder(wanted, useCart.getState())))
    leadOn(() => go('/pos'))
  } catch (error) {
    showFailure(error)
  }
}
