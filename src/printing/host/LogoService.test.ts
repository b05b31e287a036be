/*
 * Follows a shop's logo from the chosen picture through saving to the head of tickets and
 * documents, and out again on deletion. LogoService writes while ShopIdentity and ticketHeadOf
 * read, all over the same database and folder, so the tests see what is really stored. The last
 * test checks the PNG reader by itself.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { testDatabase } from '../../data/db/testDatabase'
import { testFolder } from '../../data/testFolder'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { ShopIdentity } from '../../settings/host/ShopIdentity'
import { readLogoConfig } from '../../settings/LogoConfig'
import { readShopInfo } from '../../settings/ShopInfo'
import { LogoService } from './LogoService'
import { decodePng } from './png'
import { ticketHeadOf } from './ticketHeadOf'

let documents: string
let settings: SettingsRepository
let shop: ShopIdentity
let logos: LogoService

// A new database and folder for each test, so no logo or setting carries over.
beforeEach(() => {
  const db = testDatabase()
  documents = testFolder()
  settings = new SettingsRepository(db)
  shop = new ShopIdentity(settings, documents)
  logos = new LogoService(db, shop, documents)
})

/** Black at the left, white at the right. */
const picture = { width: 2, height: 1, rgba: Uint8Array.from([0, 0, 0, 255, 255, 255, 255, 255]) }
/**
 * latin1 keeps \x89 a single byte; as UTF-8 it would become two.
 */
const source = Buffer.from('\x89PNG', 'latin1')
const files = () => readdirSync(join(documents, 'logo'))
const info = readShopInfo('{}')

test('a new logo prints once it is saved, and is gone when it is deleted', () => {
  // The head is a function that reads the settings at each call, so the same one shows the changes
  // below.
  const ticketHead = ticketHeadOf(shop, 'Abidjan')
  expect(ticketHead()).toEqual({ name: 'Korvalo', address: 'Abidjan', phone: undefined })

  // Processed twice, as when another picture is chosen before saving. After the save only the
  // second original may be left in the folder.
  logos.processLogoImage(picture, source, 60)
  const logo = logos.processLogoImage(picture, source, 60)
  // The picture is twice as wide as high, so 60 dots of width give 30 of height.
  expect(logo).toMatchObject({ width: 60, height: 30 })
  expect(ticketHead().logo).toBeUndefined()

  logos.save({ ...readLogoConfig('{}'), ...logo, enabled: true, companyName: 'Pharmacie' }, info)
  expect(files()).toEqual([logo.originalPath, 'logo_processed.png'])
  const head = ticketHead()
  // The logo takes the place of the name, which is therefore undefined. The first dot comes from
  // the black half of the picture, the last from the white one.
  expect([head.name, head.logo?.width, head.logo?.isBlack(0, 0), head.logo?.isBlack(59, 29)]).toEqual([
    undefined,
    60,
    true,
    false,
  ])
  // Documents get the picture as it was chosen, not the version made for tickets.
  expect(shop.loadDocumentHeader().logo).toEqual(source)

  logos.deleteLogo()
  expect(files()).toEqual([])
  expect(ticketHead()).toMatchObject({ name: 'Pharmacie' })
  // Deleting removes the image and switches the logo off, but the chosen width stays.
  expect(shop.loadLogoConfig()).toMatchObject({ enabled: false, width: 60, base64Data: null })
})

test('what another window has saved meanwhile stays', () => {
  // Each save holds only some fields; those it leaves out must keep what the other one stored.
  logos.save({ companyName: 'Pharmacie' }, { ncc: '1234567 A' })
  logos.save({ companyPhone: '27 20' }, { email: 'awa@pharmacie.ci' })
  expect(shop.loadDocumentHeader()).toMatchObject({
    name: 'Pharmacie',
    phone: '27 20',
    shopInfo: { ncc: '1234567 A', email: 'awa@pharmacie.ci' },
  })
})

test('a picture that tickets can’t print leaves their head empty', () => {
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined)
  // Written straight to the settings, because processLogoImage would not store something that is
  // no picture.
  settings.set('logo_config', JSON.stringify({ enabled: true, base64Data: 'AAAA', companyName: 'Pharmacie' }))
  // toEqual treats a missing key as undefined, so this also demands that no name be given,
  // although one is configured.
  expect(ticketHeadOf(shop, '')()).toEqual({ logo: undefined, address: '', phone: undefined })
  expect(() => logos.processLogoImage({ ...picture, height: 0 }, source, 300)).toThrow("Format d'image non supporté")
})

test('logos are read whatever their rows are written by: dots, or differences to those before, above or both', () => {
  const file =
    'iVBORw0KGgoAAAANSUhEUgAAAAIAAAAFCAAAAABK2GJAAAAAF0lEQVR4nGPgEmFkZWViZGRmYGBhYAAAAlMANWiMfGAAAAAASUVORK5CYII='
  // These are the dots themselves, after the differences between rows and neighbours have been
  // added back.
  expect([...decodePng(Buffer.from(file, 'base64')).bytes]).toEqual([10, 20, 5, 10, 6, 11, 3, 7, 3, 7])
})
