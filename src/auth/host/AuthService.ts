/*
 * Checks a password or PIN and remembers the user's id on the calling page; that id is all that is
 * kept of a sign-in. Rights, role and open register are read again each time signedIn is asked, so
 * a change in the database shows at the next call. Both ways of signing in end in signIn, which
 * refuses accounts that are switched off.
 */
import { sha256Hex } from '../../data/db/sha256Hex'
import type { CashRegister, User } from '../../data/db/tables'
import { callingPage } from '../../link/host/pages'
import { Refused } from '../../link/Refused'
import type { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { permissionSetOf } from './demandRight'
import { tryCode } from './tryCode'
import type { UsersRepository, UserWithRole } from './UsersRepository'

export interface SignedIn extends UserWithRole {
  /**
   * The same content as a PermissionSet, but with the keys as a plain array.
   */
  permissions: { allowsAll: boolean; keys: string[] }
  openSession?: Pick<CashRegister, 'id'>
}

/** No more than a tile shows: nobody has signed in yet. */
export interface PinLoginUser {
  id: number
  name: string
  roleName?: string
}

export class AuthService {
  constructor(
    private readonly users: UsersRepository,
    private readonly registers: CashRegisterRepository,
  ) {}

  /** Who is signed in on the calling page, with the rights and the open till session of this moment. */
  signedIn(): SignedIn | undefined {
    const { userId } = callingPage()
    return userId === undefined ? undefined : this.signedInAs(userId)
  }

  loginWithPassword(email: string, password: string): Promise<SignedIn> {
    return tryCode(() => {
      const user = this.users.findByEmail(email)
      // An unknown e-mail gives undefined here, which never equals a digest, so it is refused in
      // the same words as a wrong password.
      if (user?.password.reveal() !== sha256Hex(password)) throw new Refused('Email ou mot de passe incorrect')
      return this.signIn(user)
    })
  }

  loginWithPin(userId: number, pin: string): Promise<SignedIn> {
    return tryCode(() => {
      const user = this.users.findById(userId)
      if (!user || user.deletedAt) throw new Refused('Utilisateur non trouvé')
      // An account without a PIN fails here too, since undefined differs from any digest.
      if (user.pinCode?.reveal() !== sha256Hex(pin)) throw new Refused('PIN incorrect')
      return this.signIn(user)
    })
  }

  logout(): void {
    callingPage().userId = undefined
  }

  /** Those who can sign in by PIN. */
  listPinLoginUsers(): PinLoginUser[] {
    return this.users
      .listActiveUsersWithRoles()
      .map(({ user, role }) => ({ id: user.id, name: user.name, roleName: role?.name }))
  }

  /**
   * Expects the password or PIN to have been checked already. The page gets its user last, so a
   * refusal leaves whoever was signed in there as they were. The answer is put together before
   * touchLastLogin and doesn't show the new time.
   */
  private signIn({ id, isActive }: User): SignedIn {
    if (!isActive) throw new Refused('Ce compte a été désactivé')
    const signedIn = this.signedInAs(id)
    if (!signedIn) throw new Refused('Utilisateur non trouvé')
    this.users.touchLastLogin(id)
    callingPage().userId = id
    return signedIn
  }

  private signedInAs(userId: number): SignedIn | undefined {
    const found = this.users.getUserWithRole(userId)
    if (!found) return undefined
    const { allowsAll, keys } = permissionSetOf(userId)
    const register = this.registers.findOpenRegister(userId)
    // Of the register only the id is passed on; with no open register openSession is undefined.
    return {
      ...found,
      permissions: { allowsAll, keys: [...keys] },
      openSession: register && { id: register.id },
    }
  }
}
