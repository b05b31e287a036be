/*
 * Asks before signing out and puts into the question what it will cost. The facts are gathered
 * once, before the dialog opens.
 */
import { LogOut } from 'lucide-react'
import { logout, useAuth } from '../../auth/page/useAuth'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showToast } from '../../ui/showToast'
import { unsavedForms } from '../../ui/useUnsavedChanges'

/** The till session of the user stays open: whoever hands the drawer over would find both counts wrong. */
export async function confirmSignOut(): Promise<void> {
  // Read by getState, as this runs in a click handler, where hooks can't be used.
  const staysOpen = useAuth.getState().openSession
    ? "\n\nVotre caisse reste ouverte. Si quelqu'un d'autre prend le tiroir, fermez-la d'abord."
    : ''
  // Forms whose input goes with the sign-out, and those whose input is kept; an empty list adds no
  // sentence.
  const [lost, kept] = [unsavedForms(false), unsavedForms(true)]
  const cost = lost.length > 0 ? `\n\nCe qui n'est pas enregistré sera perdu : ${lost.join(', ')}.` : ''
  const waits =
    kept.length > 0 ? `\n\nPas encore enregistré, mais gardé pour vous sur cette page : ${kept.join(', ')}.` : ''
  const confirmed = await showConfirmDialog({
    title: 'Déconnexion',
    message: `Êtes-vous sûr de vouloir vous déconnecter ?${staysOpen}${cost}${waits}`,
    confirm: 'Déconnexion',
    confirmIcon: LogOut,
    danger: true,
  })
  if (!confirmed) return
  try {
    await logout()
  } catch (error) {
    // Catching it here spares the buttons that call this an unhandled rejection.
    showToast((error as Error).message, { tone: 'err' })
  }
}
