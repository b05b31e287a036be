/*
 * Creates, edits and lists staff accounts for the signed-in user, and throws Refused with a French
 * message where a rule is broken. A write checks the form against the stored accounts and roles,
 * has the repository store the row, then adds a journal line. No transaction is opened here, so a
 * failing journal line undoes the write only when the caller wraps both in one. The writes also
 * need a calling page, which tells who is signed in.
 */
import { and, eq, isNull, sql } from 'drizzle-orm'
import { isEmail } from '../../common/isEmail'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { type Role, RolesTable, UsersTable } from '../../data/db/tables'
import { askAgainElsewhere, signOutEverywhere } from '../../link/host/pages'
import { Refused } from '../../link/Refused'
import { canEditUser } from '../canEditUser'
import { currentUserId, permissionSetOf } from './demandRight'
import { logActivity } from './logActivity'
import type { UsersRepository, UserWithRole } from './UsersRepository'

export interface UserForm {
  name: string
  email: string
  roleId: number
  isActive: boolean
  /** Empty: the account keeps the one it has. */
  password: string
  /**
   * Empty: a new account gets none, an existing one keeps its own.
   */
  pin: string
}

/** The staff accounts and the rules that keep the shop in the hands of its titulaire. */
export class UserManagementService {
  constructor(
    private readonly db: AppDatabase,
    private readonly users: UsersRepository,
  ) {}

  listUsersWithRoles(): UserWithRole[] {
    // The sort is stable, so within a rank the repository's order by name remains.
    return this.users.listUsersWithRoles().sort((one, other) => rankOf(one.role) - rankOf(other.role))
  }

  listActiveUsers(): { id: number; name: string }[] {
    return this.users.listActiveUsers()
  }

  /** The roles that the signed-in user may give. */
  listAssignableRoles(): Role[] {
    // Filtering only spares the user a choice that validateUser would refuse; the rule itself is
    // kept there.
    const roles = this.db.select().from(RolesTable).all()
    return roles
      .filter(role => role.slug !== 'super-admin' || isSuperAdmin(currentUserId()))
      .sort((one, other) => rankOf(one) - rankOf(other))
  }

  createUser(form: UserForm): number {
    this.validateUser(form)
    const { name: role } = this.role(form.roleId)
    // accountOf leaves an untyped password undefined, but validateUser has already refused an
    // empty one here, so the digest can be set outright.
    const account = { ...accountOf(form), password: digestOf(form.password) }
    const id = this.users.insertUser(account)
    this.logUserActivity('user_created', id, { name: account.name, role })
    return id
  }

  /** What isn't among the changes stays: somebody else may have changed it meanwhile. */
  updateUser(id: number, changes: Partial<UserForm>): void {
    const before = this.userWithRole(id)
    const { user, role } = before
    const { name, email, roleId, isActive } = user
    // Later entries win: stored values, then blanks, then the changes. With { isActive: false }
    // the stored name and e-mail are validated again, and the blanks leave password and PIN
    // untouched.
    const form = { name, email, roleId, isActive, password: '', pin: '', ...changes }
    // Judged by the role the account has now; validateUser judges the role it is to get.
    if (!canEditUser(isSuperAdmin(currentUserId()), role)) {
      throw new Refused('Seul un titulaire peut modifier ce compte.')
    }
    this.validateUser(form, id)
    const newRole = this.role(form.roleId)
    // Has to come before the write, because the count of titulaires must still include this
    // account.
    this.refuseLockingOut(before, newRole, form.isActive)

    const account = accountOf(form)
    this.users.updateUser(id, { ...account, updatedAt: new Date() })
    // Switching off wins over a new password: the account is then signed out, not asked again.
    // Both wait for the commit, so a change that is rolled back disturbs nobody.
    if (!form.isActive) this.db.afterCommit(() => signOutEverywhere(id))
    // Somebody else may have come to know the old one.
    else if (form.password || form.pin) this.db.afterCommit(() => askAgainElsewhere(id))
    // Undefined marks what did not change and drops out when the values become JSON. Switching off
    // alone leaves the name and 'désactivé'; of a password or PIN only the fact is told.
    this.logUserActivity('user_updated', id, {
      name: account.name,
      role: newRole.id === user.roleId ? undefined : `${role?.name ?? 'Sans rôle'} → ${newRole.name}`,
      status: form.isActive === user.isActive ? undefined : form.isActive ? 'réactivé' : 'désactivé',
      password: form.password ? 'changé' : undefined,
      pin: form.pin ? 'changé' : undefined,
    })
  }

  /** Nobody shuts themselves out, and the shop keeps a titulaire. */
  private refuseLockingOut({ user, role }: UserWithRole, newRole: Role, isActive: boolean): void {
    if (user.id === currentUserId()) {
      if (newRole.id !== user.roleId) throw new Refused('Vous ne pouvez pas changer votre propre rôle.')
      if (!isActive) throw new Refused('Vous ne pouvez pas désactiver votre propre compte.')
    }
    const isTitulaire = role?.slug === 'super-admin' && user.isActive
    const staysTitulaire = newRole.slug === 'super-admin' && isActive
    // The count includes this account, so 1 means it is the last and demoting it is refused, while
    // with 2 it goes through. A titulaire already inactive isn't counted, so this rule lets that
    // account change role.
    if (isTitulaire && !staysTitulaire && this.countActiveSuperAdmins() <= 1) {
      throw new Refused('Il doit rester au moins un titulaire actif.')
    }
  }

  setUserActive(id: number, isActive: boolean): void {
    // A switch pressed twice is one line in the journal.
    if (this.userWithRole(id).user.isActive !== isActive) this.updateUser(id, { isActive })
  }

  /**
   * Without an id the form is for a new account: a password is required and no account is exempt
   * from the duplicate checks. With one, the account's own e-mail and PIN don't count as taken.
   */
  private validateUser({ name, email, roleId, password, pin }: UserForm, id?: number): void {
    if (!name.trim()) throw new Refused('Le nom est requis.')
    if (!isEmail(email.trim())) throw new Refused("L'adresse e-mail n'est pas valable.")
    if (this.users.isEmailTaken(email.trim(), id)) throw new Refused('Cette adresse e-mail a déjà un compte.')
    if (id === undefined && !password) throw new Refused('Le mot de passe est requis.')
    if (password && password.length < 6) throw new Refused('Le mot de passe doit avoir au moins 6 caractères.')
    if (pin && !/^[0-9]{6}$/.test(pin)) throw new Refused('Le code PIN doit avoir 6 chiffres.')
    if (pin && this.users.isPinTaken(pin, id)) {
      throw new Refused("Choisissez un autre code PIN : celui-ci n'est pas disponible.")
    }
    if (this.role(roleId).slug === 'super-admin' && !isSuperAdmin(currentUserId())) {
      throw new Refused('Seul un titulaire peut nommer un titulaire.')
    }
  }

  private userWithRole(id: number): UserWithRole {
    const found = this.users.getUserWithRole(id)
    if (!found) throw new Refused('Utilisateur non trouvé')
    return found
  }

  private role(id: number): Role {
    const role = this.db.select().from(RolesTable).where(eq(RolesTable.id, id)).get()
    if (!role) throw new Refused('Rôle non trouvé')
    return role
  }

  private countActiveSuperAdmins(): number {
    const titulaires = this.db
      .select({ count: sql<number>`count(*)` })
      .from(UsersTable)
      .innerJoin(RolesTable, eq(RolesTable.id, UsersTable.roleId))
      .where(and(eq(RolesTable.slug, 'super-admin'), eq(UsersTable.isActive, true), isNull(UsersTable.deletedAt)))
      .get()
    return titulaires?.count ?? 0
  }

  private logUserActivity(action: 'user_created' | 'user_updated', id: number, newValues: object): void {
    logActivity(this.db, { action, userId: currentUserId(), model: 'users', modelId: id, newValues })
  }
}

const isSuperAdmin = (userId: number) => permissionSetOf(userId).allowsAll

/** A password or PIN that wasn't typed stays out of the write. */
function accountOf({ name, email, roleId, isActive, password, pin }: UserForm) {
  return {
    name: name.trim(),
    email: email.trim(),
    roleId,
    isActive,
    password: password ? digestOf(password) : undefined,
    pinCode: pin ? digestOf(pin) : undefined,
  }
}

const slugsByRank = ['super-admin', 'admin', 'preparateur', 'vendeur', 'comptable']

/** Roles that the shop has added come last, like accounts without one. */
function rankOf(role: Role | null): number {
  // indexOf gives -1 for an unknown slug, which would sort before the titulaire at 0; it becomes
  // 5, after 'comptable' at 4.
  const rank = slugsByRank.indexOf(role?.slug ?? '')
  return rank < 0 ? slugsByRank.length : rank
}
