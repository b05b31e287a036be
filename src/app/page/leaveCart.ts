import { inTurn } from '../../cart/page/addToCart'
import { leaveOpenDiningOrder } from '../../cart/page/diningOrder'
import { pauseCart } from '../../cart/page/useCart'
import { sayPaused } from '../../pos/page/HeldSalesDialog'

/**
 * The next user begins with an empty cart: an order is found where it is served, a sale among those that its cashier
 * paused.
 */
export const leaveCart = () =>
  inTurn(async () => {
    await leaveOpenDiningOrder()
    if (await pauseCart()) sayPaused()
  })
