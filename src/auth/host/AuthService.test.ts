/*
 * Signs test users in by password and by PIN against a fresh database, and compares the refusals,
 * the user found and the till session that comes with them. AuthService keeps the signed-in user
 * on the calling page, so the calls run inside runForPage.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { CashRegistersTable, type UsersCompanion } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { AuthService } from './AuthService'
import { addTestUser } from './addTestUser'
import { UsersRepository } from './UsersRepository'

let db: AppDatabase
let users: UsersRepository
let auth: AuthService
let awa: number

beforeEach(() => {
  db = testDatabase()
  users = new UsersRepository(db)
  auth = new AuthService(users, new CashRegisterRepository(db))
  awa = addTestUser(db, { email: 'awa@korvalo.test', password: digestOf('mangue'), pinCode: digestOf('130542') })
})

/**
 * A new page for each call, with nobody signed in on it yet.
 */
const onPage = <T>(work: () => T) => runForPage({ id: 'page' }, work)

// The two expected messages are for the password and for the PIN; an empty one means that the
// sign-in succeeds, as for the user without a PIN who types the right password.
test.each<[string, UsersCompanion, string, string]>([
  ['deleted', { deletedAt: new Date() }, 'Email ou mot de passe incorrect', 'Utilisateur non trouvé'],
  ['without a PIN', { pinCode: null }, '', 'PIN incorrect'],
  ['switched off', { isActive: false }, 'Ce compte a été désactivé', 'Ce compte a été désactivé'],
])('a user %s', async (_, changes, byPassword, byPin) => {
  users.updateUser(awa, changes)
  // Turns a sign-in into its message of refusal, or into an empty string if it went through.
  const refusal = (signIn: () => Promise<unknown>) =>
    onPage(signIn).then(
      () => '',
      (error: Error) => error.message,
    )
  expect(await refusal(() => auth.loginWithPassword('awa@korvalo.test', 'mangue'))).toBe(byPassword)
  expect(await refusal(() => auth.loginWithPin(awa, '130542'))).toBe(byPin)
  // A wrong password gets the same answer in all three cases, even for the account that is
  // switched off: its state is told only to somebody who knows the password.
  const wrong = await refusal(() => auth.loginWithPassword('awa@korvalo.test', 'papaye'))
  expect(wrong).toBe('Email ou mot de passe incorrect')
})

test('an e-mail is the same in capitals, unless another user has it so', async () => {
  const signIn = async (email: string) => (await onPage(() => auth.loginWithPassword(email, 'mangue'))).user.id
  expect(await signIn('Awa@Korvalo.test')).toBe(awa)
  // From here on two accounts differ only in capitals, and an exact match must win over one that
  // ignores case.
  const other = addTestUser(db, { email: 'Awa@Korvalo.test', password: digestOf('mangue') })
  expect([await signIn('Awa@Korvalo.test'), await signIn('awa@korvalo.test')]).toEqual([other, awa])
})

test('the next user gets their own till session, or none', async () => {
  const serge = addTestUser(db, { name: 'Serge', email: 's@k.test', password: digestOf('x') })
  // A closed register beside the open one shows that only the open one counts as a session.
  db.insert(CashRegistersTable, { userId: awa, status: 'closed' })
  const openSession = db.insert(CashRegistersTable, { userId: awa })
  // Both sign-ins share one page, so the second must replace the first user and bring nothing over
  // from Awa's session.
  await onPage(async () => {
    expect((await auth.loginWithPin(awa, '130542')).openSession).toEqual({ id: openSession })
    expect(auth.signedIn()?.user.lastLoginAt).toBeInstanceOf(Date)
    expect(await auth.loginWithPassword('s@k.test', 'x')).toMatchObject({ user: { id: serge }, openSession: undefined })
    auth.logout()
    expect(auth.signedIn()).toBeUndefined()
  })
})
