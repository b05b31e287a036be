/*
 * Creates and changes accounts as three people: the seeded titulaire, an adjoint who may manage
 * accounts, and a cashier. The tests look at the stored row, at the last line of the journal and,
 * for a new PIN, at the pages that are signed in. Because the rules depend on who is asking, most
 * calls run through actingAs or on a page; the refusals are listed in two tables, one for faulty
 * forms and one for forbidden acts.
 */
import { desc, eq } from 'drizzle-orm'
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { sha256Hex } from '../../data/db/sha256Hex'
import { ActivityLogsTable, UsersTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { keepPage, type Page, pageWithId, runForPage } from '../../link/host/pages'
import { actingAs } from './actingAs'
import { RolePermissionService } from './RolePermissionService'
import { type UserForm, UserManagementService } from './UserManagementService'
import { UsersRepository } from './UsersRepository'

/**
 * Ids of the seeded roles; the third isn't used here and is skipped.
 */
const [titulaireRole, adjointRole, , caissierRole] = [1, 2, 3, 4]
const owner = 1
let db: AppDatabase
let users: UserManagementService
let adjoint: number
let caissier: number

/**
 * Password and PIN are empty by default, which an update takes as "not typed". A new account does
 * need a password, so each creation passes one.
 */
const form = (values: Partial<UserForm>): UserForm => ({
  name: 'Koffi',
  email: 'koffi@korvalo.test',
  roleId: caissierRole,
  isActive: true,
  password: '',
  pin: '',
  ...values,
})

const change = (id: number, values: Partial<UserForm>) => users.updateUser(id, values)
const account = (id: number) => db.select().from(UsersTable).where(eq(UsersTable.id, id)).get()!
/**
 * The highest id is the newest line. It fails on an empty journal, but the setup below has already
 * written to it.
 */
const lastActivity = () => db.select().from(ActivityLogsTable).orderBy(desc(ActivityLogsTable.id)).limit(1).get()!

beforeEach(() => {
  db = testDatabase()
  const repository = new UsersRepository(db)
  users = new UserManagementService(db, repository)
  // The adjoint acts in several tests, so their role gets the management of accounts first. The
  // adjoint has a PIN, the cashier has none.
  actingAs(owner, () => {
    new RolePermissionService(db, repository).setRolePermission('admin', 'users.manage', true)
    adjoint = users.createUser(
      form({ name: 'Awa', email: 'awa@korvalo.test', roleId: adjointRole, password: 'mangue', pin: '250611' }),
    )
    caissier = users.createUser(form({ password: 'papaye' }))
  })
})

test('a new account stands in the journal, and its secrets only as digests', () => {
  // The password begins with a space on purpose: name and e-mail are trimmed, but the password is
  // digested exactly as typed. The e-mail keeps its capital.
  const id = actingAs(owner, () =>
    users.createUser(form({ name: ' Élodie ', email: ' Elodie@korvalo.test ', password: ' corossol', pin: '130542' })),
  )
  const { name, email, password, pinCode } = account(id)
  expect([name, email]).toEqual(['Élodie', 'Elodie@korvalo.test'])
  expect([password.reveal(), pinCode?.reveal()]).toEqual([sha256Hex(' corossol'), sha256Hex('130542')])
  expect(lastActivity()).toMatchObject({
    action: 'user_created',
    activityUserId: owner,
    model: 'users',
    modelId: id,
    newValues: '{"name":"Élodie","role":"Caissier"}',
  })
})

test('what is not typed stays as it is, and the journal tells the rest', () => {
  const { password, pinCode } = account(adjoint)
  actingAs(owner, () => {
    // The password is left out, so its digest must stay the same. The journal names the old and
    // the new role, but says of the PIN only that it changed.
    change(adjoint, { roleId: caissierRole, pin: '130542' })
    expect(account(adjoint).password.reveal()).toBe(password.reveal())
    expect(account(adjoint).pinCode?.reveal()).not.toBe(pinCode?.reveal())
    expect(lastActivity().newValues).toBe('{"name":"Awa","role":"Pharmacien adjoint → Caissier","pin":"changé"}')
    users.setUserActive(adjoint, false)
    // Switching off twice changes nothing the second time, and the last line must still be the one
    // about the status.
    users.setUserActive(adjoint, false)
    expect(lastActivity().newValues).toBe('{"name":"Awa","status":"désactivé"}')
    // The form isn't told about the status, so a change of name must not switch the account on
    // again.
    change(adjoint, { name: 'Awa K.' })
    expect(account(adjoint).isActive).toBe(false)
  })
})

test('a new PIN is asked for on every other page of its account', () => {
  // Two pages of the adjoint and one of a colleague. Each is kept with a callback that reports its
  // id, so the calls to hangUp tell which pages were cut off.
  const [here, elsewhere, colleague] = ['here', 'elsewhere', 'colleague'].map(pageWithId) as [Page, Page, Page]
  here.userId = elsewhere.userId = adjoint
  colleague.userId = caissier
  const hangUp = vi.fn()
  for (const page of [here, elsewhere, colleague]) keepPage(page, hangUp.bind(undefined, page.id))
  // A change that leaves the PIN alone must not disturb any page.
  runForPage(here, () => change(adjoint, { name: 'Awa K.' }))
  expect(hangUp).not.toHaveBeenCalled()
  // The page that made the change stays signed in. The adjoint's other page is hung up and loses
  // its user, and the colleague notices nothing.
  runForPage(here, () => change(adjoint, { pin: '130542' }))
  expect(hangUp.mock.calls).toEqual([['elsewhere']])
  expect([here, elsewhere, colleague].map(({ userId }) => userId)).toEqual([adjoint, undefined, caissier])
})

/**
 * Each row spoils one field of a form that is otherwise valid, and gives the message expected for
 * it. The PIN in the last row is the adjoint's, whose account the test switches off first.
 */
const refusedForms: [string, Partial<UserForm>, string][] = [
  ['no name', { name: '  ' }, 'Le nom est requis.'],
  ['no e-mail address', { email: 'koffi@korvalo' }, "L'adresse e-mail n'est pas valable."],
  ["a deleted account's e-mail", { email: 'Parti@Korvalo.test' }, 'Cette adresse e-mail a déjà un compte.'],
  ['no password', { password: '' }, 'Le mot de passe est requis.'],
  ['a short password', { password: '12345' }, 'Le mot de passe doit avoir au moins 6 caractères.'],
  ['a short PIN', { pin: '12345' }, 'Le code PIN doit avoir 6 chiffres.'],
  ["a switched-off account's PIN", { pin: '250611' }, "Choisissez un autre code PIN : celui-ci n'est pas disponible."],
]
test.each(refusedForms)('no account with %s', (_, fault, message) => {
  actingAs(owner, () => {
    // This account is deleted again so that its e-mail and PIN can be tried. The valid form reuses
    // the PIN and is accepted: a deleted account gives up its PIN but keeps its e-mail, whatever
    // the capitals. A switched-off account keeps its PIN too.
    const gone = users.createUser(form({ email: 'parti@korvalo.test', password: 'papaye', pin: '774411' }))
    db.update(UsersTable, { deletedAt: new Date() }, eq(UsersTable.id, gone))
    users.setUserActive(adjoint, false)
    const valid = form({ email: 'nouveau@korvalo.test', password: 'papaye', pin: '774411' })
    expect(() => users.createUser({ ...valid, ...fault })).toThrow(message)
    // The same form without the fault goes through, so the refusal above was due to that fault
    // alone.
    users.createUser(valid)
  })
})

const ownRole = 'Vous ne pouvez pas changer votre propre rôle.'
const ownAccount = 'Vous ne pouvez pas désactiver votre propre compte.'
/**
 * The actor is given as a function because this table is built before beforeEach has run, when the
 * adjoint has no id yet. In the last row the titulaire is also the only one left, but the message
 * is the one about their own role.
 */
const refusals: [string, () => number, () => void, string][] = [
  ['the adjoint edits the titulaire', () => adjoint, () => change(owner, {}), 'Seul un titulaire peut modifier'],
  [
    'the adjoint switches the titulaire off',
    () => adjoint,
    () => users.setUserActive(owner, false),
    'Seul un titulaire',
  ],
  [
    'the adjoint appoints a titulaire',
    () => adjoint,
    () => change(caissier, { roleId: titulaireRole }),
    'Seul un titulaire peut nommer un titulaire.',
  ],
  ['the adjoint gives up their role', () => adjoint, () => change(adjoint, { roleId: caissierRole }), ownRole],
  ['the adjoint switches themselves off', () => adjoint, () => users.setUserActive(adjoint, false), ownAccount],
  ['the last titulaire gives up the role', () => owner, () => change(owner, { roleId: adjointRole }), ownRole],
]
test.each(refusals)('refused: %s', (_, actor, act, message) => {
  // The newest line of the journal must be the same afterwards: a refused act leaves no trace
  // there.
  const before = lastActivity().id
  expect(() => actingAs(actor(), act)).toThrow(message)
  expect(lastActivity().id).toBe(before)
})

test('of two titulaires one may go, the last one never', () => {
  // Awa becomes a second titulaire and switches the first one off, which leaves her as the only
  // active one.
  actingAs(owner, () => change(adjoint, { roleId: titulaireRole }))
  actingAs(adjoint, () => users.setUserActive(owner, false))
  // Signed in from before, the first titulaire is still one by role.
  const last = 'Il doit rester au moins un titulaire actif.'
  // Both ways of losing her are tried, switching her off and giving her another role. It is the
  // first titulaire who acts, so that the rules about one's own account and role don't apply.
  expect(() => actingAs(owner, () => users.setUserActive(adjoint, false))).toThrow(last)
  expect(() => actingAs(owner, () => change(adjoint, { roleId: caissierRole }))).toThrow(last)
})

test('accounts and roles come by rank; only a titulaire can give that role', () => {
  // Functions rather than lists, since the roles on offer depend on who is acting at the moment of
  // the call.
  const names = () => users.listUsersWithRoles().map(({ user }) => user.name)
  const roles = () => users.listAssignableRoles().map(role => role.slug)
  actingAs(owner, () => {
    // By name Awa would come first; the titulaire leads because of the role.
    expect(names()).toEqual(['Pharmacien titulaire', 'Awa', 'Koffi'])
    expect(roles()).toEqual(['super-admin', 'admin', 'preparateur', 'vendeur', 'comptable'])
  })
  expect(actingAs(adjoint, roles)).toEqual(['admin', 'preparateur', 'vendeur', 'comptable'])
})
