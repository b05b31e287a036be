import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { strToU8, unzipSync, zipSync } from 'fflate'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type HostConfig, readConfig } from '../../app/host/config'
import { type Host, startHost } from '../../app/host/startHost'
import { testFolder } from '../../data/testFolder'
import { testPage } from '../../link/host/testPage'
import type { BackupResult } from '../BackupInfo'

let config: HostConfig
let folder: string
let host: Host
let page: Awaited<ReturnType<typeof testPage>>

beforeEach(async () => {
  config = readConfig({ KORVALO_DATA: testFolder(), KORVALO_PORT: '0' })
  folder = join(config.documents, 'Korvalo/backups')
  host = await startHost(config, () => (_, response) => response.end())
  page = await signedInPage()
})
afterEach(async () => {
  page.close()
  await host.close()
})

async function signedInPage() {
  const page = await testPage(host.address)
  await page.call('auth.loginWithPin', 1, config.ownerPin)
  return page
}

const setPrefix = (prefix: string) => page.call('settings.setReceiptPrefix', prefix)
const prefix = async () => (await page.call('settings.salesSettings')).receiptPrefix

test('a backup holds the last change, and brings it back', async () => {
  await setPrefix('OLD')
  const { success, fileName } = await page.call('backups.createBackup')
  expect(success).toBe(true)
  expect(fileName).toMatch(/^backup_\d{8}_\d{4}\.korvalo\.backup$/)
  expect(readdirSync(folder)).toEqual([fileName])
  const entries = unzipSync(readFileSync(join(folder, fileName)))
  const metadata = JSON.parse(Buffer.from(entries['backup_metadata.json']!).toString())
  expect(Object.keys(metadata)).toEqual(['fileName', 'createdAt', 'sizeBytes', 'version', 'appVersion', 'tables'])
  expect(metadata).toMatchObject({ sizeBytes: entries['database.db']!.length, tables: { users: 1, sales: 0 } })
  expect(await page.call('backups.listBackups')).toMatchObject([{ fileName, sizeBytes: metadata.sizeBytes }])

  await setPrefix('NEW')
  expect(await page.call('backups.restoreBackup', fileName)).toMatchObject({ success: true })
  await expect(prefix()).rejects.toThrow('rechargez la page')
  page.close()
  page = await signedInPage()
  expect(await prefix()).toBe('OLD')
  expect(readdirSync(config.documents).filter(name => name.includes('safety') || name.includes('restored'))).toEqual([])
})

test('what is no sound backup changes nothing', async () => {
  await setPrefix('NOW')
  const { fileName } = await page.call('backups.createBackup')
  const newer = Buffer.from(unzipSync(readFileSync(join(folder, fileName)))['database.db']!)
  newer.writeUInt32BE(99, 60)
  const cases: [content: Uint8Array, message: string][] = [
    [strToU8('text'), 'Erreur lors de la restauration: ce n’est pas un fichier ZIP'],
    [zipSync({ 'notes.txt': strToU8('x') }), 'Base de données non trouvée dans la sauvegarde'],
    [zipSync({ 'database.db': strToU8('x'.repeat(5000)) }), 'Erreur lors de la restauration: '],
    [
      zipSync({ 'database.db': newer }),
      'Erreur lors de la restauration: la sauvegarde vient d’une version plus récente',
    ],
  ]
  for (const [content, message] of cases) {
    const half = Math.floor(content.length / 2)
    const id = await page.call('backups.receivePart', content.slice(0, half))
    await page.call('backups.receivePart', content.slice(half), id)
    const result: BackupResult = await page.call('backups.importBackup', id)
    expect(result).toEqual({ success: false, message: expect.stringContaining(message) })
  }
  expect(await prefix()).toBe('NOW')
})

test('a page reaches backups alone, and reads one for a moment', async () => {
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'old.korvalo.backup'), zipSync({ 'database.db': strToU8('x') }))
  writeFileSync(join(folder, 'broken.korvalo.backup'), 'x')
  writeFileSync(join(folder, 'old.zip'), 'x')
  expect(await page.call('backups.listBackups')).toMatchObject([{ fileName: 'old.korvalo.backup' }])

  for (const name of ['../../korvalo.db', 'old.zip', 'none.korvalo.backup', '../backups/old.korvalo.backup']) {
    expect(await page.call('backups.deleteBackup', name)).toBe(false)
    expect(await page.call('backups.shareBackup', name)).toBeUndefined()
    expect(await page.call('backups.restoreBackup', name)).toMatchObject({
      message: 'Fichier de sauvegarde introuvable',
    })
  }
  expect(await page.call('backups.shareBackup', 'old.korvalo.backup')).toMatch(/^[\w-]{36}$/)
  expect(await page.call('backups.deleteBackup', 'old.korvalo.backup')).toBe(true)
  expect(existsSync(join(folder, 'old.korvalo.backup'))).toBe(false)
})
