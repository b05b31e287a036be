import { LogOut } from 'lucide-react'
import { logout } from '../../auth/page/useAuth'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showToast } from '../../ui/showToast'

/** The till session of the user stays open. */
export async function confirmSignOut(): Promise<void> {
  const confirmed = await showConfirmDialog({
    title: 'Déconnexion',
    message: 'Êtes-vous sûr de vouloir vous déconnecter ?',
    confirm: 'Déconnexion',
    confirmIcon: LogOut,
    danger: true,
  })
  if (confirmed) await logout().catch(({ message }: Error) => showToast(message, { tone: 'err' }))
}
