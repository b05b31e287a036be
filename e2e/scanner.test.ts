import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { testFolder } from '../src/data/testFolder'
import { barcodeVideo } from './barcodeVideo'
import { launchBrowser, usualPage } from './browser'
import { serveUiPage } from './uiPage'

const folder = testFolder(afterAll)
let uiPage: Awaited<ReturnType<typeof serveUiPage>>
let withCamera: Browser
let withoutCamera: Browser

beforeAll(async () => {
  const film = join(folder, 'film.y4m')
  writeFileSync(film, barcodeVideo(['3400930000007', '0036000291452', '3400930000014', '3400930000021']))
  ;[uiPage, withCamera, withoutCamera] = await Promise.all([
    serveUiPage(),
    launchBrowser('--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${film}`),
    launchBrowser(),
  ])
})
afterAll(async () => {
  await Promise.all([withCamera.close(), withoutCamera.close()])
  uiPage.close()
})

async function openPage(browser: Browser, permissions = ['camera']): Promise<Page> {
  const context = await browser.newContext({ ...usualPage, permissions })
  const page = await context.newPage()
  await page.goto(uiPage.address)
  return page
}

test('the first code that is read closes the page, also when a picture before it could not be taken', async () => {
  const page = await openPage(withCamera)
  const faults: Error[] = []
  page.on('pageerror', fault => faults.push(fault))
  await page.evaluate(() => {
    const { createImageBitmap } = window
    window.createImageBitmap = async () => {
      window.createImageBitmap = createImageBitmap
      throw new Error('The ImageBitmap could not be allocated.')
    }
  })
  expect(await page.evaluate(() => window.ui.openBarcodeScanner('Code-barres de l’article'))).toMatch(/^\d{12,13}$/)
  await page.getByTestId('barcode-scanner').waitFor({ state: 'detached' })
  expect(faults).toEqual([])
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
    window.ui.openScannerPage(async code => answers[code]?.(), 'Scanner les articles')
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

test('turning to the other camera goes on after one that has stopped', async () => {
  const page = await openPage(withCamera)
  await page.evaluate(() => {
    const { getSettings } = MediaStreamTrack.prototype
    MediaStreamTrack.prototype.getSettings = function (this: MediaStreamTrack) {
      return { ...getSettings.call(this), facingMode: 'environment' }
    }
    const { mediaDevices } = navigator
    const cameras = mediaDevices.enumerateDevices()
    mediaDevices.enumerateDevices = async () => [...(await cameras), ...(await cameras)]
    window.ui.openScannerPage(async code => code, 'Scanner les articles')
  })
  const turn = page.getByRole('button', { name: 'Changer de caméra' })
  await turn.and(page.locator(':enabled')).waitFor()
  await page.locator('video').evaluate(video => {
    const [track] = ((video as HTMLVideoElement).srcObject as MediaStream).getVideoTracks()
    track?.dispatchEvent(new Event('ended'))
  })
  await page.getByText("Caméra indisponible : elle s'est arrêtée").waitFor()
  await turn.click()
  await page.locator('video').waitFor()
})

test('without a camera it says why, and can be left', async () => {
  const refused = 'Accès à la caméra refusé. Autorisez la caméra pour Korvalo dans les réglages du téléphone.'
  const absent = 'Caméra indisponible : aucune caméra sur cet appareil'
  for (const [page, text] of [
    [await openPage(withCamera, []), refused],
    [await openPage(withoutCamera), absent],
  ] as const) {
    const code = page.evaluate(() => window.ui.openBarcodeScanner('Code-barres de l’article'))
    await page.getByText(text).waitFor()
    await page.keyboard.press('Escape')
    expect(await code).toBeUndefined()
  }
})
