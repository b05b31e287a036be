import { showAppSnack } from '../../ui/showAppSnack'
import { showToast } from '../../ui/showToast'
import { failureText } from '../failureText'
import { isRefused } from '../Refused'

/** Says at the foot of the page why an action has failed. */
export function showFailure(error: unknown): void {
  const { message } = error as Error
  showAppSnack(isRefused(error) ? message : `Erreur: ${message}`, { error: true })
}

/** The same of an action that the rules of the shop may well refuse, such as a change of rights. */
export function showRefusal(error: unknown): void {
  showToast('Impossible', { detail: failureText(error), tone: 'warn' })
}
