/*
 * Draws one account as a row, with a switch that activates or deactivates it at the host and a
 * button that opens its form. The row keeps no state of its own: what it shows comes from the
 * account passed in, so a change reaches it through the parent's data. Without `edit` the switch
 * is disabled too, not just the button left without an action.
 */
import clsx from 'clsx'
import { Pencil, Shield } from 'lucide-react'
import { host } from '../../link/page/host'
import { showRefusal } from '../../link/page/showFailure'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvChip } from '../../ui/OvChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSwitch } from '../../ui/OvSwitch'
import type { UserWithRole } from '../host/UsersRepository'

interface UserCardProps {
  account: UserWithRole
  /** None for an account that the signed-in user may not touch. */
  edit?: () => void
}

export function UserCard({ account: { user, role }, edit }: UserCardProps) {
  // Sends the opposite of the state that is drawn. Nothing is changed here beforehand, so a
  // refusal only has to be shown, with nothing to roll back.
  const toggle = () => host.users.setUserActive(user.id, !user.isActive).catch(showRefusal)

  return (
    <div className="flex items-center gap-3 px-4 py-3">
      <OvAvatar name={user.name} size={40} disabled={!user.isActive} />
      <div className="min-w-0 flex-1">
        <div className={clsx('body-14.5 font-semibold', !user.isActive && 'text-muted')}>{user.name}</div>
        <div className="my-1 flex flex-wrap gap-1.5">
          <OvChip label={role?.name ?? 'Sans rôle'} icon={Shield} />
          {!user.isActive && <OvChip label="Inactif" tone="err" />}
        </div>
        <div className="line-clamp-2 body-13 text-muted wrap-anywhere">{user.email}</div>
      </div>
      <OvSwitch
        aria-label={`Compte actif : ${user.name}`}
        data-tooltip={user.isActive ? 'Désactiver' : 'Activer'}
        data-testid={`user-active-${user.id}`}
        checked={user.isActive}
        onChange={toggle}
        disabled={!edit}
      />
      <OvIconButton icon={Pencil} label="Modifier" action={edit} data-testid={`user-edit-${user.id}`} />
    </div>
  )
}
