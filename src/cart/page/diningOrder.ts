import { host, onChanged, useLink } from '../../link/page/host'
import { isRefused } from '../../link/Refused'
import { showAppSnack } from '../../ui/showAppSnack'
import { inTurn } from './addToCart'
import { clearCart, setOrder, setOrderedLines, useCart } from './useCart'

/** While the cart belongs to an order, the order is saved with each change, once it has come to rest. */
const restFor = 800
let saving: ReturnType<typeof setTimeout> | undefined

const saveSoon = () => {
  clearTimeout(saving)
  saving = setTimeout(() => saveDiningOrder().catch(console.error), restFor)
}

useCart.subscribe((cart, before) => {
  // What the host itself has said of the order needn't be told to it.
  if (cart.order && cart.key === before.key && cart.order === before.order) saveSoon()
})
document.addEventListener('visibilitychange', () => {
  if (document.hidden && saving !== undefined) saveDiningOrder().catch(console.error)
})
useLink.subscribe(({ state }, before) => {
  if (state !== 'open' || before.state !== 'lost') return
  if (useCart.getState().order) saveSoon()
  followOrder()
})
onChanged((topic, ids) => {
  if (topic === 'diningOrders' && ids?.includes(useCart.getState().order?.id ?? 0)) followOrder()
})
// A page that comes back may have been away for long.
followOrder()

/** Saves the order now; with none in the cart, nothing. */
export async function saveDiningOrder(): Promise<void> {
  clearTimeout(saving)
  saving = undefined
  const cart = useCart.getState()
  if (!cart.order) return
  try {
    const kept = await host.dining.saveOrder(cart)
    if (kept && useCart.getState().items === cart.items) setOrderedLines(kept)
  } catch (error) {
    if (!isRefused(error)) throw error
    leaveClosedOrder(cart.order.id)
  }
}

/** Other pages change it too: its table, its covers, its bill, or its end. */
async function followOrder(): Promise<void> {
  const { order } = useCart.getState()
  if (!order) return
  const now = await host.dining.activeOrder(order.id).catch(() => order)
  if (!now) leaveClosedOrder(order.id)
  else if (useCart.getState().order === order && JSON.stringify(now) !== JSON.stringify(order)) setOrder(now)
}

/** Whoever pays or cancels it here is heard first: then it is in the cart no more. */
const leaveClosedOrder = (id: number) =>
  inTurn(async () => {
    const { order, key } = useCart.getState()
    // What was paid here is confirmed as a sale.
    if (order?.id !== id || (await host.sales.soldAs(key))) return
    clearCart()
    showAppSnack('Cette commande est déjà réglée ou annulée.', { error: true })
  })

/** Puts the order back to its place before something else comes into the cart. */
export async function leaveOpenDiningOrder(): Promise<void> {
  if (!useCart.getState().order) return
  await saveDiningOrder()
  clearCart()
}
