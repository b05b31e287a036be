import { showFailure } from '../../link/page/showFailure'
import { showAppSnack } from '../../ui/showAppSnack'

/** Says that the setting has been stored, or why it has not. */
export async function saveSetting(saving: Promise<void>, message?: string): Promise<void> {
  try {
    await saving
    if (message) showAppSnack(message, { tone: 'brand', seconds: 2 })
  } catch (error) {
    showFailure(error)
  }
}
