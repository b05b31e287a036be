/*
 * Goes straight to the chosen path, except that `/pos` starts a new sale and shows a failure
 * instead of throwing it.
 */
import { showFailure } from '../../link/page/showFailure'
import { go } from '../../ui/navigation'

export async function openFromMenu(path: string): Promise<void> {
  if (path !== '/pos') return go(path)
  try {
    // The cart is loaded once somebody sells.
    const { startNewSale } = await import('../../cart/page/startNewSale')
    await startNewSale()
  } catch (error) {
    showFailure(error)
  }
}
