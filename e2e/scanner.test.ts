import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { servePage } from '../src/app/host/servePage'
import { barcodeVideo } from './barcodeVideo'
import { screen } from './browser'

// The scanner alone on a page, served as the host serves the application: nothing may come from outside.
const folder = mkdtempSync(join(tmpdir(), 'korvalo-'))
let server: Server
let withCamera: Browser
let withoutCamera: Browser

beforeAll(async () => {
  const film = join(folder, 'film.y4m')
  writeFileSync(film, barcodeVideo(['3400930000007', '0036000291452', '3400930000014', '3400930000021']))
  const launch = (...args: string[]) =>
    chromium.launch({ executablePath: process.env.KORVALO_CHROMIUM ?? '/usr/bin/chromium', args })
  const outDir = join(folder, 'page')
  ;[withCamera, withoutCamera] = await Promise.all([
    launch('--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${film}`),
    launch(),
    build({ root: 'e2e/scanner', configFile: 'vite.config.ts', logLevel: 'error', build: { outDir } }),
  ])
  server = createServer(servePage(outDir, html => html)).listen(0, '127.0.0.1')
})
afterAll(async () => {
  await Promise.all([withCamera.close(), withoutCamera.close()])
  server.close()
  rmSync(folder, { recursive: true })
})

async function openPage(browser: Browser, permissions = ['camera']): Promise<Page> {
  const context = await browser.newContext({ viewport: screen, permissions })
  const page = await context.newPage()
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
  return page
}

test('the first code that is read closes the page', async () => {
  const page = await openPage(withCamera)
  expect(await page.evaluate(() => window.openBarcodeScanner('Code-barres de l’article'))).toMatch(/^\d{12,13}$/)
  await page.getByTestId('barcode-scanner').waitFor({ state: 'detached' })
})

test('code after code is handled, whatever becomes of each, until the user leaves', async () => {
  const page = await openPage(withCamera)
  await page.evaluate(() => {
    const answers: Record<string, () => string> = {
      '3400930000007': () => 'Doliprane 1000 mg',
      // A UPC-A has 12 digits.
      '036000291452': () => 'Mouchoirs',
      '3400930000014': () => {
        throw new Error('stock illisible')
      },
    }
    window.openScannerPage(async code => answers[code]?.(), 'Scanner les articles')
  })
  const scanner = page.getByTestId('barcode-scanner')
  await scanner.getByText('Placez le code-barres dans le cadre').waitFor()
  const expected = ['Doliprane 1000 mg', 'Mouchoirs', 'Erreur : stock illisible', 'Code inconnu : 3400930000021']
  await Promise.all(expected.map(text => scanner.getByText(text).first().waitFor()))

  const camera = await scanner.locator('video').evaluateHandle(video => {
    return ((video as HTMLVideoElement).srcObject as MediaStream).getVideoTracks()[0] as MediaStreamTrack
  })
  expect(await camera.evaluate(track => track.readyState)).toBe('live')
  await scanner.getByRole('button', { name: 'Terminé' }).click()
  await scanner.waitFor({ state: 'detached' })
  expect(await camera.evaluate(track => track.readyState)).toBe('ended')
})

test('without a camera it says why, and can be left', async () => {
  const refused = 'Accès à la caméra refusé. Autorisez la caméra pour Korvalo dans les réglages du téléphone.'
  const absent = 'Caméra indisponible : aucune caméra sur cet appareil'
  for (const [page, text] of [
    [await openPage(withCamera, []), refused],
    [await openPage(withoutCamera), absent],
  ] as const) {
    const code = page.evaluate(() => window.openBarcodeScanner('Code-barres de l’article'))
    await page.getByText(text).waitFor()
    await page.keyboard.press('Escape')
    expect(await code).toBeUndefined()
  }
})
