import { requirePermission } from '../../auth/page/authorisePermission'
import type { CartLine } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { takeOrder } from '../../cart/page/diningOrder'
import { setLineQuantity, useCart } from '../../cart/page/useCart'
import { formatQuantity } from '../../common/format'
import { roundTo3Decimals } from '../../common/quantities'
import { startRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { followCancellation } from './printStationTickets'

/**
 * Brings a line down to a quantity. What the kitchen has of it already is only taken back with the right to do so, and
 * the kitchen hears of it.
 */
export async function guardSentLineReduction(line: CartLine, quantity: number, reduce: () => void): Promise<void> {
  const { order } = useCart.getState()
  const cancelled = roundTo3Decimals(line.sentQuantity - Math.max(0, quantity))
  if (!order || cancelled <= 0) return reduce()
  const dish = { ...line, quantity: cancelled }
  const recording = startRecording()
  const { key } = recording
  const action = `Annuler ${formatQuantity(cancelled)} × ${line.productName} déjà envoyé en cuisine (${order.label})`
  try {
    if (!(await requirePermission('restaurant.void_sent', action, key))) return
    const isTakenBack = await inTurn(async () => {
      // Pressed twice, or changed by somebody else while the manager was coming.
      if (!useCart.getState().items.includes(line)) return false
      // What the kitchen doesn't have yet goes as well.
      setLineQuantity(line, line.sentQuantity)
      takeOrder(await recording.dining.takeBack(order.id, dish))
      return true
    })
    if (isTakenBack) await followCancellation(key, "Bon d'annulation…")
  } catch (error) {
    showFailure(error)
  }
}
