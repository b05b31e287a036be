/*
 * Checks what ShopIdentity makes of stored records and of the files on disk. Each test starts with
 * a documents folder that holds two logos and, beside the logo folder, a file that must not be
 * opened. The records are written through the same SettingsRepository that the shop reads from, so
 * a change shows at the next load.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { testDatabase } from '../../data/db/testDatabase'
import { testFolder } from '../../data/testFolder'
import { SettingsRepository } from './SettingsRepository'
import { ShopIdentity } from './ShopIdentity'

let documents: string
let settings: SettingsRepository
let shop: ShopIdentity

beforeEach(() => {
  documents = testFolder()
  mkdirSync(join(documents, 'logo'))
  // The first four bytes decide: in latin1 this text gives 89 50 4e 47, which passes as a PNG,
  // while 'RIFF' below gives 52 49 46 46 and is refused.
  writeFileSync(join(documents, 'logo', 'logo_1.png'), Buffer.from('\x89PNG', 'latin1'))
  writeFileSync(join(documents, 'logo', 'logo_3.webp'), 'RIFF')
  // This is where '../korvalo.db' would lead from the logo folder if the stored path were
  // followed.
  writeFileSync(join(documents, 'korvalo.db'), 'private')
  settings = new SettingsRepository(testDatabase())
  shop = new ShopIdentity(settings, documents)
})

const storeLogo = (config: object) => settings.set('logo_config', JSON.stringify(config))
const copy = Buffer.from('copy').toString('base64')

test('a shop without identity has the name of the product and the default terms', () => {
  const header = shop.loadDocumentHeader()
  expect(header).toMatchObject({ name: 'Korvalo', address: null, phone: null, logo: null })
  // Compared as text, which also fixes the order of the keys and admits no further ones.
  expect(JSON.stringify(header.shopInfo)).toBe(
    '{"email":null,"ncc":null,"rccm":null,"taxRegime":null,"paymentDetails":null,"invoiceFooter":null,' +
      '"quoteValidityDays":30,"repairWarrantyDays":30,"repairAbandonDays":90,"repairConditions":null}',
  )
  storeLogo({ companyName: '  ', companyPhone: '27 22 44 55 66' })
  expect(shop.loadDocumentHeader()).toMatchObject({ name: 'Korvalo', phone: '27 22 44 55 66' })
})

test.each([
  ['its file', { originalPath: '/data/user/0/korvalo/logo/logo_1.png', base64Data: copy }, 'PNG'],
  ['the copy when the file is gone', { originalPath: 'logo_2.png', base64Data: copy }, 'copy'],
  ['the copy when documents can’t show it', { originalPath: 'logo_3.webp', base64Data: copy }, 'copy'],
  ['nothing when it has neither', {}, undefined],
  ['nothing when it is switched off', { enabled: false, originalPath: 'logo_1.png' }, undefined],
  ['no file outside its folder', { originalPath: '../korvalo.db' }, undefined],
])('the logo is %s', (_, config, logo) => {
  storeLogo({ enabled: true, ...config })
  // As text, the byte 89 becomes the replacement character, so the picture ends in that and 'PNG';
  // once it is removed, 'PNG' is left. The four letters of 'copy' stay whole, and a null logo
  // gives undefined.
  expect(shop.loadDocumentHeader().logo?.toString().slice(-4).replace('\ufffd', '')).toBe(logo)
})

test('an unreadable record gives the defaults as a whole', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // In the second record only the width is wrong, yet its good company name is lost with it.
  for (const stored of ['pas du JSON', '{"companyName":"Pharmacie","width":300.5}', '[]']) {
    settings.set('logo_config', stored)
    expect(shop.loadLogoConfig()).toMatchObject({ companyName: null, width: 300, height: 100 })
    expect(log).toHaveBeenLastCalledWith(expect.stringMatching(/^Erreur chargement config logo: \S/))
  }
  log.mockRestore()

  settings.set('company_info', '{"ncc":1234567,"quoteValidityDays":15}')
  expect(shop.loadShopInfo()).toMatchObject({ ncc: null, quoteValidityDays: 30 })
  // A fraction is cut, not rounded: 15.9 gives 15, and the record still counts as readable.
  settings.set('company_info', '{"quoteValidityDays":15.9}')
  expect(shop.loadShopInfo()).toMatchObject({ quoteValidityDays: 15, repairWarrantyDays: 30, repairAbandonDays: 90 })
})
