/*
 * Creates a staff account or edits an existing one, in the same dialog. The presence of `edited`
 * decides on the labels, the starting values and the host call. The form starts from `openedForm`,
 * lives in `useForm`, and is sent by `save` through `useSubmission`, which supplies the busy state
 * and the error shown. Users who edit their own account can change neither its role nor whether it
 * is active.
 */
import { IdCard, Mail, Save, User } from 'lucide-react'
import type { Role } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvSelect } from '../../ui/OvSelect'
import { OvSwitch } from '../../ui/OvSwitch'
import { OvTextField } from '../../ui/OvTextField'
import { namedOptions } from '../../ui/optionsOf'
import { differing, useForm } from '../../ui/useForm'
import type { UserForm } from '../host/UserManagementService'
import type { UserWithRole } from '../host/UsersRepository'
import { PasswordField } from './PasswordField'
import { PinField } from './PinField'
import { useAuth } from './useAuth'

interface UserFormDialogProps {
  /** Those that the signed-in user may give. */
  roles: Role[]
  /** None for a new account. */
  edited?: UserWithRole
  close: () => void
}

export function UserFormDialog({ roles, edited, close }: UserFormDialogProps) {
  // For a new account the right side is undefined, which no signed-in user's id equals, so the
  // role and the switch stay available.
  const isOwnAccount = useAuth(auth => auth.user?.id) === edited?.user.id
  const { form, change, field } = useForm(() => openedForm(roles, edited))
  const recording = useRecording()
  const { busy, error, submit } = useSubmission()
  // Undefined while the chosen id is not among the roles that may be given. The dialog then gets
  // no `submit`, and `save` returns at once.
  const role = roles.find(({ id }) => id === form.roleId)

  async function save() {
    if (!role) return
    // Puts the id of the role found in place of the optional one, which gives the host call a
    // `roleId` that is certain to be there.
    const account = { ...form, roleId: role.id }
    await submit(async () => {
      if (edited) {
        // The stored user is compared as the form first showed it, with password and PIN empty, so
        // that leaving these two blank counts as no change.
        const opened = { ...edited.user, password: '', pin: '' }
        await recording.users.updateUser(edited.user.id, differing(account, opened))
      } else await recording.users.createUser(account)
      // Reached only once the host call has succeeded. A failed one throws before this, and the
      // dialog stays open with what was entered.
      close()
    })
  }

  return (
    <FormDialog
      title={edited ? 'Modifier le compte' : 'Nouvel utilisateur'}
      width={460}
      confirm={edited ? 'Enregistrer' : 'Créer'}
      confirmIcon={Save}
      submit={role && save}
      busy={busy}
      error={error}
      close={close}
      data-testid="user-save"
    >
      <OvTextField
        label="Nom complet *"
        icon={User}
        autoCapitalize="words"
        maxLength={100}
        autoFocus={!edited}
        {...field('name')}
        data-testid="user-name"
      />
      <OvTextField
        label="E-mail *"
        icon={Mail}
        inputMode="email"
        autoCapitalize="none"
        maxLength={150}
        {...field('email')}
        data-testid="user-email"
      />
      <OvSelect
        label="Rôle"
        icon={IdCard}
        value={form.roleId ?? null}
        options={namedOptions(roles)}
        onChange={roleId => change({ roleId })}
        disabled={isOwnAccount}
        help={isOwnAccount ? 'Vous ne pouvez pas changer votre propre rôle.' : role?.description}
        data-testid="user-role"
      />
      <PasswordField
        label={edited ? 'Nouveau mot de passe' : 'Mot de passe *'}
        help={edited ? 'Laissez vide pour ne pas le changer' : 'Au moins 6 caractères'}
        isShown={false}
        autoComplete="new-password"
        {...field('password')}
        data-testid="user-password"
      />
      <PinField
        label={edited ? 'Nouveau code PIN' : 'Code PIN'}
        help="6 chiffres, personnel : il sert à se connecter et à signer les autorisations"
        autoComplete="new-password"
        enterKeyHint="done"
        {...field('pin')}
        data-testid="user-pin"
      />
      {!isOwnAccount && (
        <OvSwitch label="Compte actif" checked={form.isActive} onChange={isActive => change({ isActive })} />
      )}
    </FormDialog>
  )
}

/**
 * The role may be missing while the form is being filled in, as when there is none to preselect.
 */
type Draft = Omit<UserForm, 'roleId'> & { roleId?: number }

function openedForm(roles: Role[], edited?: UserWithRole): Draft {
  const { name = '', email = '', isActive = true, roleId } = edited?.user ?? {}
  // A new account has no role id, so the first search finds nothing and the role with the slug
  // `vendeur` is preselected. If that one isn't in the list either, `roleId` stays undefined and
  // one must be chosen before saving.
  const role = roles.find(({ id }) => id === roleId) ?? roles.find(({ slug }) => slug === 'vendeur')
  return { name, email, isActive, roleId: role?.id, password: '', pin: '' }
}
