import type { AppPermission } from '../../common/AppPermission'
import { showDialog } from '../../ui/showDialog'
import { showToast } from '../../ui/showToast'
import type { Authoriser } from '../host/PermissionOverrideService'
import { ManagerPinDialog } from './ManagerPinDialog'
import { useAuth } from './useAuth'

/**
 * Before an action that takes a right: who answers for it, the signed-in user or the manager whose PIN was typed.
 * None when the dialog was cancelled. What a manager approves is good for what is recorded under this key, up to the
 * amount if one is named.
 *
 *     if (!(await requirePermission('stock.adjust', 'Retirer un lot du stock', recording.key))) return
 *     await recording.lots.writeOff(id)
 */
export async function authorisePermission(
  permission: AppPermission,
  action: string,
  key: string,
  amount?: number,
): Promise<number | undefined> {
  const { user, permissions } = useAuth.getState()
  if (permissions.allows(permission)) return user?.id
  const authoriser = await showDialog<Authoriser>(close => (
    <ManagerPinDialog permission={permission} action={action} deed={{ key, amount }} close={close} />
  ))
  if (authoriser) showToast(`Autorisé par ${authoriser.name}`, { tone: 'ok' })
  return authoriser?.id
}

export async function requirePermission(
  permission: AppPermission,
  action: string,
  key: string,
  amount?: number,
): Promise<boolean> {
  return (await authorisePermission(permission, action, key, amount)) !== undefined
}
