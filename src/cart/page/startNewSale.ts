import { showFailure } from '../../link/page/showFailure'
import { go } from '../../ui/navigation'
import { inTurn } from './addToCart'
import { leaveOpenDiningOrder } from './diningOrder'
import { useCart } from './useCart'

/** For a customer at the counter: the order of a table that is in hand stays open there. */
export async function startNewSale(): Promise<void> {
  try {
    if (useCart.getState().order) await inTurn(leaveOpenDiningOrder)
    go('/pos')
  } catch (error) {
    showFailure(error)
  }
}
