/*
 * Drives the till's calls as different users, to check who may touch which drawer. The first test
 * follows one session through refused access by another user, a printed report and a drawer opened
 * with an approval. The second shows when a session counts as left open, and how somebody else
 * then closes it. Acting as a user and being signed in on a page are set separately, because the
 * list of abandoned sessions depends on both.
 */
import { sql } from 'drizzle-orm'
import { expect, onTestFinished, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { giveApproval } from '../../auth/host/approvals'
import { startOfDay } from '../../common/days'
import { CashRegistersTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { pageWithId } from '../../link/host/pages'
import type { BluetoothChannel } from '../../printing/host/BluetoothChannel'
import { PrinterService } from '../../printing/host/PrinterService'
import { somePrinter, testPrinter } from '../../printing/host/testPrinter'
import { writePrinters } from '../../printing/PrinterConfig'
import { linesOnPaper } from '../../printing/testPaper'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { CashRegisterRepository } from './CashRegisterRepository'
import { TillCalls } from './TillCalls'

test('a user has their own drawer alone, and its printer', async () => {
  const db = testDatabase()
  const [owner, awa] = [1, addTestUser(db)]
  const settings = new SettingsRepository(db)
  const preferences = new PreferencesStore(testFolder())
  onTestFinished(() => preferences.close())
  const head = () => ({ name: 'Pharmacie', address: '' })
  const printers = new PrinterService(settings, preferences, head, {} as BluetoothChannel)
  const till = new TillCalls(db, new CashRegisterRepository(db), printers)
  const asAwa = <T>(work: () => T) => actingAs(awa, work)

  pageWithId('awa').userId = awa
  const { id } = asAwa(() => till.openRegister(5000))
  const deposit = { category: 'deposit', amount: 500, reason: null } as const
  expect(() => actingAs(owner, () => till.addMovement(id, deposit))).toThrow('Aucune caisse ouverte')
  expect(() => actingAs(owner, () => till.closeRegister(id, 0, 5000, null))).toThrow('elle reste ouverte')
  expect(await till.printCashReport(id, false)).toEqual({ success: false, message: 'Aucune imprimante configurée' })

  const printer = await testPrinter()
  // The printer is set after the service was created, and the next report must reach it without a
  // new service.
  settings.set('printers', writePrinters([somePrinter({ port: printer.port })]))
  expect(await till.printCashReport(id, false)).toEqual({ success: true, message: 'Rapport Z imprimé' })
  expect(linesOnPaper(printer.jobs[0]!)).toContain('Session n. 1')

  // The key passed here has to match the one in the approval below.
  const openDrawer = () => asAwa(() => till.openCashDrawer('drawer'))
  await expect(openDrawer()).rejects.toThrow('Entrées et sorties de caisse')
  giveApproval(db, awa, 'cash.movements', owner, { key: 'drawer' })
  expect(await openDrawer()).toEqual({ success: true, message: 'Tiroir-caisse ouvert' })
  // The approval served for one opening, so the same request is refused again.
  await expect(openDrawer()).rejects.toThrow('Entrées et sorties de caisse')
})

test('a drawer that was left open is closed by whoever answers for the cash', () => {
  const db = testDatabase()
  const [owner, awa, ibou] = [1, addTestUser(db), addTestUser(db, { name: 'Ibou' })]
  const till = new TillCalls(db, new CashRegisterRepository(db), {} as PrinterService)
  const { id } = actingAs(awa, () => till.openRegister(5000))
  const awasPage = pageWithId('awa')
  awasPage.userId = awa
  // Lists the names that the given user sees, who is the owner unless another is named.
  const leftOpen = (user = owner) => actingAs(user, () => till.abandonedSessions().map(({ userName }) => userName))
  expect(leftOpen()).toEqual([])
  // Awa is still signed in, so it is the opening on an earlier day that puts her session on the
  // owner's list. Her own list stays empty, since it holds the sessions of others.
  db.update(CashRegistersTable, { openedAt: startOfDay(new Date(), -1) }, sql`true`)
  expect([leftOpen(), leftOpen(awa)]).toEqual([['Awa'], []])
  db.update(CashRegistersTable, { openedAt: new Date() }, sql`true`)
  // The session now dates from today, and signing out of the page is what makes it abandoned.
  awasPage.userId = undefined
  expect(leftOpen()).toEqual(['Awa'])

  const close = (expected = 5000) => till.closeRegister(id, 4000, expected, 'Partie hier')
  expect(() => actingAs(ibou, close)).toThrow('Entrées et sorties de caisse')
  // The count was made against 4,400, but 5,000 is expected by now. The 600 between them came in
  // since, so the closing is refused.
  expect(() => actingAs(owner, () => close(4400))).toThrow(/^600 FCFA encaissés depuis votre comptage/)
  // 4,000 counted less 5,000 expected gives -1,000. The session stays Awa's, and the notes begin
  // with who counted it.
  const closed = { userId: awa, difference: -1000, notes: 'Comptée par Pharmacien titulaire\nPartie hier' }
  expect(actingAs(owner, close).register).toMatchObject(closed)
  expect(leftOpen()).toEqual([])
})
