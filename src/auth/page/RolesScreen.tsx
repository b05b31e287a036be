/*
 * Shows a grid of rights against roles and saves each tick at once, without a save button. One
 * query brings the roles and their grants; the rows come from the app's own list of permissions,
 * arranged by group. A tick goes straight to the host, and a refusal is shown by showRefusal. The
 * boxes hold no state of their own: they show what the loaded grants say.
 */
import { useQuery } from '@tanstack/react-query'
import { ShieldCheck } from 'lucide-react'
import type { CSSProperties } from 'react'
import { AppPermission, appPermissions } from '../../common/AppPermission'
import type { Role } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showRefusal } from '../../link/page/showFailure'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { useAuth } from './useAuth'

/** The rights of these modules keep their defaults. */
const hiddenGroups = new Set(['Réparations', 'Restaurant'])
/**
 * A Set keeps the order of first insertion, so groups appear in the order in which appPermissions
 * first names them: A, B, A gives A, B. A permission in a hidden group gets no row at all.
 */
const groups = [...new Set(appPermissions.map(key => AppPermission[key].group))].filter(
  group => !hiddenGroups.has(group),
)

/** Without room for the text beside the boxes, it stands above them. */
const columns = 'grid grid-cols-[repeat(var(--roles),1fr)] min-[700px]:grid-cols-[1fr_repeat(var(--roles),104px)]'

/** What each role may do; the titulaire's has every right and isn't listed. */
export function RolesScreen() {
  const rights = useQuery({
    queryKey: [['rights'], 'grants'],
    // Roles and grants are loaded as one result, so the grid is never drawn with roles whose
    // grants are still on their way. The super-admin role is left out because its rights don't
    // depend on grants.
    queryFn: async () => ({
      roles: (await host.users.listAssignableRoles()).filter(role => role.slug !== 'super-admin'),
      grants: await host.rolePermissions.loadRolePermissions(),
    }),
  })
  return (
    <OvPageScaffold title="Rôles et droits" backRoute="/settings">
      <OvLoaded query={rights} failure="Impossible de charger les droits">
        {({ roles, grants }) => (
          <div className="mx-auto max-w-231 p-3 pb-6">
            <p className="leading-[1.45] text-secondary">
              Cochez ce que chaque rôle peut faire. Quand un utilisateur n'a pas un droit, un responsable qui l'a peut
              autoriser l'action avec son code PIN (délivrance, remise, retour…).
            </p>
            <p className="mt-3 mb-4 flex items-center gap-2.5 body-13 text-muted">
              <OvIconBadge icon={ShieldCheck} hue="rose" size={26} />
              Le pharmacien titulaire a toujours tous les droits.
            </p>
            <RightsGrid roles={roles} grants={grants} />
          </div>
        )}
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * From a role's slug to the permissions it has been granted. A role may be absent, which counts as
 * having none.
 */
type Grants = Map<string, string[]>

/** The heading stays in sight, and clear of a box that the keyboard reaches. */
function RightsGrid({ roles, grants }: { roles: Role[]; grants: Grants }) {
  // --roles sets the number of columns for the heading and the rows alike, which keeps them
  // aligned: 3 roles give three equal columns, or from 700px a text column and three of 104px. The
  // card clips with overflow-clip because overflow-hidden would make it a scroll container, and
  // the sticky heading would then stick to the card instead of the page.
  return (
    <div style={{ '--roles': roles.length } as CSSProperties}>
      <OvSectionCard spacing={0} className="overflow-clip [&_input]:scroll-mt-32">
        <div className={`${columns} sticky top-0 z-1 items-center bg-fill px-4 py-3 text-center font-semibold`}>
          <span className="hidden text-left body-13 min-[700px]:block">Droit</span>
          {roles.map(role => (
            <span key={role.id} className="px-1 body-12 min-[700px]:text-[13px]">
              {role.name}
            </span>
          ))}
        </div>
        {groups.map(group => (
          <section key={group} aria-label={group} className="border-t border-card px-4 py-3 first-of-type:border-0">
            <h2 className="overline-label py-1">{group.toUpperCase()}</h2>
            {appPermissions
              .filter(key => AppPermission[key].group === group)
              .map(key => (
                <PermissionRow key={key} permission={key} roles={roles} grants={grants} />
              ))}
          </section>
        ))}
      </OvSectionCard>
    </div>
  )
}

function PermissionRow({ permission, roles, grants }: { permission: AppPermission; roles: Role[]; grants: Grants }) {
  // Undefined without a signed-in role, and then no box is locked.
  const ownRole = useAuth(auth => auth.role?.slug)
  const { label, description } = AppPermission[permission]

  // Sends the wanted state, not a flip, so repeating the same call asks for the same result.
  // Nothing is changed locally: after a refusal the box still follows the grants.
  const toggle = (role: Role, granted: boolean) =>
    host.rolePermissions.setRolePermission(role.slug, permission, granted).catch(showRefusal)

  return (
    <div className={`${columns} -mx-4 items-center px-4 py-2 hover:bg-surface-hovered`}>
      <div className="col-span-full min-[700px]:col-span-1 min-[700px]:pr-4">
        <div className="font-semibold">{label}</div>
        <div className="body-12.5 text-muted">{description}</div>
      </div>
      {roles.map(role => {
        // Keeps users from unticking their own way to manage accounts. Only that one box is
        // locked: for a user with role "a", users.manage under "a" is disabled, while under "b",
        // or any other right under "a", it stays open. The tooltip sits on the span around the box
        // and gives the reason.
        const isLocked = role.slug === ownRole && permission === 'users.manage'
        return (
          <span
            key={role.id}
            data-tooltip={isLocked ? 'Vous ne pouvez pas retirer ce droit à votre propre rôle' : undefined}
            className="flex h-full"
          >
            <OvCheckbox
              aria-label={`${role.name} : ${label}`}
              checked={grants.get(role.slug)?.includes(permission) ?? false}
              onChange={granted => toggle(role, granted)}
              disabled={isLocked}
              className="flex-1 justify-center"
            />
          </span>
        )
      })}
    </div>
  )
}
