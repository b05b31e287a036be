/*
 * Takes a fresh database and preferences folder through the owner's setup: completing it, being
 * refused because of another account, and skipping it. The state is read back to see whether the
 * setup is still needed, and completing it runs on a page because it ends in a sign-in.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { testDatabase } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { runForPage } from '../../link/host/pages'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { AuthService } from './AuthService'
import { addTestUser } from './addTestUser'
import { OwnerSetupService } from './OwnerSetupService'
import { UsersRepository } from './UsersRepository'

let db: AppDatabase
let preferences: PreferencesStore
let setup: OwnerSetupService

beforeEach(() => {
  db = testDatabase()
  preferences = new PreferencesStore(testFolder())
  const users = new UsersRepository(db)
  setup = new OwnerSetupService(db, preferences, users, new AuthService(users, new CashRegisterRepository(db)))
})
afterEach(() => preferences.close())

/**
 * Valid as it stands; the spaces and capitals are there to show that name and e-mail are trimmed
 * and the e-mail is stored in small letters.
 */
const form = {
  name: ' Awa Koné ',
  email: ' Awa@Pharmacie.ci ',
  password: 'mangue verte',
  passwordAgain: 'mangue verte',
  pin: '250611',
  pinAgain: '250611',
}
const complete = (changes = {}) => runForPage({ id: 'page' }, () => setup.completeOwnerSetup({ ...form, ...changes }))

test('the built-in account becomes the owner’s, once', async () => {
  expect(setup.state()).toEqual({ isNeeded: true, isShopInUse: false })
  expect(await complete()).toMatchObject({ signedIn: { user: { id: 1, name: 'Awa Koné', email: 'awa@pharmacie.ci' } } })
  expect(setup.state().isNeeded).toBe(false)
  // The account no longer has the seeded e-mail and password, so there is nothing left to take
  // over.
  await expect(complete()).rejects.toThrow("L'accès du propriétaire a déjà été créé. Connectez-vous.")
})

test('an e-mail or PIN of somebody else is refused, and nothing is written', async () => {
  // Deleted and switched-off accounts still hold on to their e-mail and PIN here. The first
  // attempt clashes on both and is refused for the e-mail, which is looked at first; the second
  // brings another e-mail to reach the check of the PIN.
  addTestUser(db, { email: 'AWA@pharmacie.ci', deletedAt: new Date() })
  addTestUser(db, { isActive: false, pinCode: digestOf('250611') })
  await expect(complete()).rejects.toThrow('Cet e-mail est déjà utilisé par un autre utilisateur.')
  const refusal = "Choisissez un autre code PIN : celui-ci n'est pas disponible."
  await expect(complete({ email: 'a@b.ci' })).rejects.toThrow(refusal)
  expect(setup.state().isNeeded).toBe(true)
})

test('only a shop in use can do without', async () => {
  // With the seeded account alone and no sale, skipping does nothing. The second user is what
  // makes the shop count as in use.
  setup.skipOwnerSetup()
  expect(setup.state().isNeeded).toBe(true)
  addTestUser(db)
  setup.skipOwnerSetup()
  expect(setup.state()).toEqual({ isNeeded: false, isShopInUse: true })
  await expect(complete()).rejects.toThrow('déjà été créé')
})
