import { useAuth } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { onReturn } from '../../link/page/openLink'
import { onChanged } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { isRefused } from '../../link/Refused'
import type { ActiveDiningOrder } from '../../restaurant/ActiveDiningOrder'
import { showAppSnack } from '../../ui/showAppSnack'
import { showToast } from '../../ui/showToast'
import { emptyCart } from '../Cart'
import { isSameCart, type KeptCart, mergeCarts } from '../mergeCarts'
import { inTurn } from './addToCart'
import { clearCart, isBegun, pauseCart, setCart, setOrder, useCart } from './useCart'
import { useIsPaying } from './useIsPaying'

/** While the cart belongs to an order, the order is saved with each change, once it has come to rest. */
const restFor = 800
let saving: ReturnType<typeof setTimeout> | undefined

const saveSoon = () => {
  clearTimeout(saving)
  saving = setTimeout(() => saveActiveDiningOrder().catch(console.error), restFor)
}

useCart.subscribe((cart, before) => {
  // What the host itself has said of the order needn't be told to it.
  if (cart.order && cart.key === before.key && cart.order === before.order) saveSoon()
})
document.addEventListener('visibilitychange', () => {
  if (document.hidden && saving !== undefined) saveActiveDiningOrder().catch(console.error)
})
onChanged((topic, ids) => {
  if (topic === 'diningOrders' && ids?.includes(useCart.getState().order?.id ?? 0)) followOrder()
})
// Whoever comes back, to the page, to the host or from paying, may have been away for long.
onReturn(followOrder)
useAuth.subscribe(({ user }, before) => {
  if (user && !before.user) receiveCart(user)
})
useIsPaying.subscribe(isPaying => {
  if (!isPaying) followOrder()
})
const { user } = useAuth.getState()
if (user) receiveCart(user)

/** A colleague may have left something in the cart, such as after a restart of the host. */
function receiveCart({ id }: { id: number }): void {
  const isTheirs = () => useCart.getState().order?.userId === id
  if (isTheirs()) followOrder()
  // Its own user may be opening one at this moment.
  else inTurn(async () => isTheirs() || leaveToColleague()).catch(showFailure)
}

/** An order goes back to where it is served, and a sale waits for its own cashier. */
async function leaveToColleague(): Promise<void> {
  await leaveOpenDiningOrder()
  const cart = useCart.getState()
  const colleague = isBegun(cart) && (await host.cart.colleagueOf(cart.key))
  if (!colleague || !(await pauseCart())) return
  showToast('Vente mise en pause', { detail: `${colleague} la reprendra depuis « En pause ».` })
}

let lastSave: Promise<void> = Promise.resolve()
/** The host may have saved more than this page has heard of. */
let isUnanswered = false

/** Saves the order now; with none in the cart, nothing. One save follows the other: each tells what the next builds on. */
export function saveActiveDiningOrder(): Promise<void> {
  clearTimeout(saving)
  saving = undefined
  const save = lastSave.then(saveNow)
  lastSave = save.catch(() => undefined)
  return save
}

async function saveNow(): Promise<void> {
  const cart = useCart.getState()
  if (!cart.order) return
  try {
    const order = await host.dining.saveOrder(cart)
    isUnanswered = false
    // What has come from the host while it was being saved is no change of this page.
    const kept = useCart.getState().order?.kept
    takeOrder(order, kept && { ...cart, ...mergeCarts(cart.order.kept, cart, kept) })
  } catch (error) {
    isUnanswered = !isRefused(error)
    // Closed meanwhile? Otherwise nothing has been saved.
    if (!isRefused(error) || (await host.dining.activeOrder(cart.order.id))) throw error
    leaveClosedOrder(cart.order.id)
  }
}

/** The order as the host has it comes into the cart, with what was changed here since it was as `before`. */
export function takeOrder(
  order: ActiveDiningOrder,
  before: KeptCart | undefined = useCart.getState().order?.kept,
): void {
  const cart = useCart.getState()
  if (cart.order?.id === order.id && before) setOrder(order, mergeCarts(before, cart, order.kept))
}

/** Other pages change it too: its dishes, its table, its covers, its bill, or its end. */
async function followOrder(): Promise<void> {
  const { order } = useCart.getState()
  if (!order) return
  const now = await host.dining.activeOrder(order.id).catch(() => undefined)
  const cart = useCart.getState()
  if (now === null) leaveClosedOrder(order.id)
  if (!now || cart.order?.id !== now.id || useIsPaying.getState()) return
  // The host joins what isn't saved yet with what others have done.
  if (isSameCart(cart.order.kept, cart) && !isUnanswered) takeOrder(now)
  else saveSoon()
}

/**
 * Whoever pays or cancels it here is heard first: then it is in the cart no more. What was added here just before isn't
 * in the sale, and is still to be paid.
 */
const leaveClosedOrder = (id: number) =>
  inTurn(async () => {
    const isSoldHere = await host.sales.soldAs(useCart.getState().key)
    const cart = useCart.getState()
    // What was paid here is confirmed as a sale.
    if (isSoldHere || cart.order?.id !== id) return
    const { kept } = cart.order
    const { items } = mergeCarts(kept, cart, { ...kept, items: [] })
    setCart({ ...emptyCart(crypto.randomUUID()), items: items.map(line => ({ ...line, sentQuantity: 0 })) })
    const left = items.length > 0 ? " Ce qui vient d'être ajouté reste au panier." : ''
    showAppSnack(`Cette commande est déjà réglée ou annulée.${left}`, { error: true })
  }).catch(console.error)

/** Puts the order back to its place before something else comes into the cart. */
export async function leaveOpenDiningOrder(): Promise<void> {
  if (!useCart.getState().order) return
  await saveActiveDiningOrder()
  // Something was pressed while the host was busy.
  if (saving !== undefined) return leaveOpenDiningOrder()
  clearCart()
}
