/*
 * Rows are written straight into ActivityLogsTable, read back through loadJournal as the owner,
 * and compared by title, detail and names. The user behind each row is a deleted account, so the
 * name checks also show that the journal still names somebody whose account is gone.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { ActivityLogsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { ActivityJournalRepository } from './ActivityJournalRepository'
import { actingAs } from './actingAs'
import { addTestUser } from './addTestUser'

const owner = 1
let db: AppDatabase
let gone: number

beforeEach(() => {
  db = testDatabase()
  gone = addTestUser(db, { name: 'Koffi', deletedAt: new Date() })
})

/**
 * A string is stored as it stands, which lets a test store broken JSON. Null counts as an object
 * for typeof and is stored as the text "null", and old values left out stay undefined. The id of
 * the new row is returned.
 */
const log = (action: string, newValues: object | string | null, oldValues?: object) =>
  db.insert(ActivityLogsTable, {
    action: action as never,
    activityUserId: gone,
    newValues: typeof newValues === 'object' ? JSON.stringify(newValues) : newValues,
    oldValues: JSON.stringify(oldValues),
  })
const load = () => actingAs(owner, () => new ActivityJournalRepository(db).loadJournal())

/**
 * In order: action, new values, expected title, expected detail. Each row is stored with the old
 * value TKT-7, which shows up only where the text of that action reads the reference. The cut-off
 * JSON near the end keeps its title and loses its detail.
 */
const lines: [string, object | string | null, string, string][] = [
  ['permission_override', { permission: 'pos.discount', action: 'Remise' }, 'Accorder une remise', 'Remise'],
  ['permission_override', { permission: 'pos.gone', action: 'Remise' }, 'Autorisation', 'Remise'],
  ['sale_cancelled', { reason: 'Erreur de produit' }, 'Vente annulée', 'TKT-7 · Erreur de produit'],
  ['refusal_taken_back', { patient: 'Awa', amount: 500 }, 'Refus d’assureur annulé', 'Awa · TKT-7 · 500 FCFA'],
  [
    'permission_changed',
    { role: 'Caissier', permission: 'Accorder une remise', granted: true },
    'Droit accordé',
    'Caissier : Accorder une remise',
  ],
  ['permission_changed', { role: 'Caissier', permission: 'X', granted: false }, 'Droit retiré', 'Caissier : X'],
  ['medicine_reviewed', { name: 'Sirop', list: 'Liste I' }, 'Liste vérifiée', 'Sirop : Liste I'],
  ['user_created', { name: 'Awa', role: 'Caissier' }, 'Compte créé', 'Awa · Caissier'],
  [
    'user_updated',
    { name: 'Awa', status: 'désactivé', password: 'changé', pin: 'changé' },
    'Compte modifié',
    'Awa · désactivé · mot de passe changé · code PIN changé',
  ],
  ['user_updated', '{"name":', 'Compte modifié', ''],
  ['user_created', null, 'Compte créé', ''],
]
test.each(lines)('%s %j reads "%s", "%s"', (action, newValues, title, detail) => {
  log(action, newValues, { reference: 'TKT-7' })
  expect(load()).toMatchObject([{ title, detail, userName: 'Koffi' }])
})

test('names who authorised', () => {
  log('sale_cancelled', { authorizedBy: owner })
  expect(load()).toMatchObject([{ userName: 'Koffi', authoriserName: 'Pharmacien titulaire' }])
})

test('the newest 300 entries come, newest first, without what is not shown', () => {
  // Each round adds a hidden row and a shown one, 602 in all. Were the limit counted before the
  // filter, only 150 entries would come; slice(1) drops the oldest of the 301 shown.
  const ids = Array.from({ length: 301 }, () => {
    log('printer_added', {})
    return log('user_created', {})
  })
  expect(load().map(({ id }) => id)).toEqual(ids.slice(1).reverse())
})
