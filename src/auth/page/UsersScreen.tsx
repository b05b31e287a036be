/*
 * Lists the accounts with their roles and opens the form dialog to add or edit one. A single query
 * supplies both the rows and the roles that the form offers. Each row gets an `edit` callback only
 * if `canEditUser` allows it for the account's role, and `UserCard` locks its controls without
 * one.
 */
import { useQuery } from '@tanstack/react-query'
import { UserPlus } from 'lucide-react'
import { host } from '../../link/page/host'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { showDialog } from '../../ui/showDialog'
import { canEditUser } from '../canEditUser'
import type { UserWithRole } from '../host/UsersRepository'
import { UserCard } from './UserCard'
import { UserFormDialog } from './UserFormDialog'
import { usePermissionSet } from './useAuth'

/** The staff accounts of the pharmacy. */
export function UsersScreen() {
  const isTitulaire = usePermissionSet().allowsAll
  const accounts = useQuery({
    queryKey: [['users', 'rights'], 'accounts'],
    // Both lists are read in one query, one after the other: if either fails, the whole query
    // fails, so there are never rows without the roles their form needs.
    queryFn: async () => ({
      users: await host.users.listUsersWithRoles(),
      roles: await host.users.listAssignableRoles(),
    }),
  })
  const roles = accounts.data?.roles
  // Does nothing until the roles are loaded. Called without an account, it opens an empty form.
  // The dialog keeps the roles known when it was opened.
  const openForm = (edited?: UserWithRole) =>
    roles && showDialog(close => <UserFormDialog roles={roles} edited={edited} close={close} />)

  return (
    <OvPageScaffold
      title="Utilisateurs"
      backRoute="/settings"
      actions={
        <HeaderActionButton label="Nouvel utilisateur" icon={UserPlus} primary action={roles && (() => openForm())} />
      }
    >
      <OvLoaded query={accounts} failure="Impossible de charger les utilisateurs">
        {({ users }) =>
          users.length === 0 ? (
            <OvEmptyState pattern="corner" title="Aucun utilisateur" />
          ) : (
            <div className="p-3">
              <OvSectionCard spacing={0} className="mx-auto max-w-225 divide-y divide-card">
                {users.map(account => (
                  <UserCard
                    key={account.user.id}
                    account={account}
                    edit={canEditUser(isTitulaire, account.role) ? () => openForm(account) : undefined}
                  />
                ))}
              </OvSectionCard>
            </div>
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}
