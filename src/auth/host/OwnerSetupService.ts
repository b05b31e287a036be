/*
 * Turns the seeded account into the owner's own by replacing its name, e-mail, password and PIN,
 * then signs the owner in. Whether this is still to be done isn't stored as such: it follows from
 * the account still having its seeded e-mail and password, unless the setup was skipped. Faults in
 * the form come back by field, while a clash with another account or a setup already done is
 * thrown as Refused.
 */
import { isNull } from 'drizzle-orm'
import { isEmail } from '../../common/isEmail'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { seededOwner } from '../../data/db/schema/seededOwner'
import { sha256Hex } from '../../data/db/sha256Hex'
import { SalesTable, type User, UsersTable } from '../../data/db/tables'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { changed } from '../../link/host/events'
import { Refused } from '../../link/Refused'
import type { AuthService, SignedIn } from './AuthService'
import type { UsersRepository } from './UsersRepository'

export interface OwnerSetupForm {
  name: string
  email: string
  password: string
  passwordAgain: string
  pin: string
  pinAgain: string
}

/**
 * Holds only the fields that are wrong, so an empty object means the form is good.
 */
export type OwnerSetupFaults = Partial<Record<keyof OwnerSetupForm, string>>

/** Lets the owner of a new shop make the seeded account their own. */
export class OwnerSetupService {
  constructor(
    private readonly db: AppDatabase,
    private readonly preferences: PreferencesStore,
    private readonly users: UsersRepository,
    private readonly auth: AuthService,
  ) {}

  /** Needed until the seeded account has been taken over; a shop already in use may do without. */
  state(): { isNeeded: boolean; isShopInUse: boolean } {
    return { isNeeded: this.ownerToBe() !== undefined, isShopInUse: this.isShopInUse() }
  }

  /** Signs the owner in, or tells what to correct in which field. */
  async completeOwnerSetup(form: OwnerSetupForm): Promise<{ signedIn: SignedIn } | { faults: OwnerSetupFaults }> {
    const faults = this.faults(form)
    if (Object.keys(faults).length > 0) return { faults }
    const email = form.email.trim().toLowerCase()
    // The account is looked up again within the transaction that changes it, so a setup finished
    // in the meantime is noticed and not overwritten. All checks come before the single update, so
    // a refusal writes nothing.
    this.db.transaction(() => {
      const owner = this.ownerToBe()
      if (!owner) throw new Refused("L'accès du propriétaire a déjà été créé. Connectez-vous.")
      // The owner's own id is passed along with the e-mail, and likewise with the PIN below, so
      // that only other accounts count as a clash.
      if (this.users.isEmailTaken(email, owner.id)) {
        throw new Refused('Cet e-mail est déjà utilisé par un autre utilisateur.')
      }
      if (this.users.isPinTaken(form.pin, owner.id)) {
        throw new Refused("Choisissez un autre code PIN : celui-ci n'est pas disponible.")
      }
      this.users.updateUser(owner.id, {
        name: form.name.trim(),
        email,
        password: digestOf(form.password),
        pinCode: digestOf(form.pin),
      })
    })
    // Goes through the ordinary sign-in with the new e-mail and password, once the transaction is
    // over and the new digests are in place.
    return { signedIn: await this.auth.loginWithPassword(email, form.password) }
  }

  skipOwnerSetup(): void {
    // A new shop can't skip: the call returns without an error and the setup stays needed.
    if (!this.isShopInUse()) return
    this.preferences.set('owner_setup_skipped', true)
    // Makes the pages read again the queries whose key begins with this topic.
    changed('users')
  }

  /** The built-in account, as long as nobody has made it their own. */
  private ownerToBe(): User | undefined {
    // Once skipped, the account is never offered again, even if it still has its seeded password.
    if (this.preferences.getFlag('owner_setup_skipped')) return undefined
    const { email, password } = seededOwner(this.db)
    const owner = this.users.findByEmail(email)
    // Both must still be as seeded: the e-mail, by which the account is found, and the password.
    // Changing either of them anywhere ends the setup.
    return owner?.password.reveal() === password.reveal() ? owner : undefined
  }

  private isShopInUse(): boolean {
    // Two rows are enough to know that there is more than the seeded account. Deleted users don't
    // count, but a single sale does.
    const users = this.db.select({ id: UsersTable.id }).from(UsersTable).where(isNull(UsersTable.deletedAt)).limit(2)
    return users.all().length > 1 || this.db.select({ id: SalesTable.id }).from(SalesTable).limit(1).get() !== undefined
  }

  private faults({ name, email, password, passwordAgain, pin, pinAgain }: OwnerSetupForm): OwnerSetupFaults {
    // The seeded values are needed to refuse them: an owner who kept both e-mail and password
    // would leave the account looking as if it had never been taken over.
    const builtIn = seededOwner(this.db)
    const faults: OwnerSetupFaults = {}
    // Counted without the spaces around it, so " A " is too short. The password below is taken
    // exactly as typed.
    if (name.trim().length < 2) faults.name = 'Indiquez votre nom'
    if (!isEmail(email.trim())) faults.email = 'E-mail invalide'
    else if (email.trim().toLowerCase() === builtIn.email.toLowerCase()) faults.email = 'Choisissez votre propre e-mail'
    if (password.length < 8) faults.password = '8 caractères minimum'
    else if (sha256Hex(password) === builtIn.password.reveal()) faults.password = 'Choisissez un autre mot de passe'
    if (passwordAgain !== password) faults.passwordAgain = 'Les mots de passe ne correspondent pas'
    // After the check for six digits come two more refusals under one message: a single digit
    // repeated, such as 777777, and the seeded PIN.
    if (!/^\d{6}$/.test(pin)) faults.pin = '6 chiffres'
    else if (/^(\d)\1{5}$/.test(pin) || sha256Hex(pin) === builtIn.pinCode.reveal())
      faults.pin = 'Code trop facile à deviner'
    if (pinAgain !== pin) faults.pinAgain = 'Les codes ne correspondent pas'
    return faults
  }
}
