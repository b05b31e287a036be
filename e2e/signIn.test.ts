import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { testFolder } from '../src/data/testFolder'
import { openShop } from './browser'
import { scan } from './scan'
import { signIn } from './signIn'
import { startTill, withDatabase } from './till'

const shop = openShop()
const pin = '250611'

const signOutButton = (page: Page) => page.getByRole('button', { name: 'Se déconnecter' })
const isSignedIn = (page: Page) => signOutButton(page).waitFor()

/** A key of the upper row, which types a letter unless Shift is held. */
async function frenchDigits(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  const upperRow = [...'à&é"\'(-è_ç']
  return (digit: string, autoRepeat = false) => {
    const text = upperRow[Number(digit)]
    return devtools.send('Input.dispatchKeyEvent', {
      type: 'keyDown',
      code: `Digit${digit}`,
      key: text,
      text,
      autoRepeat,
    })
  }
}

async function openPinPage(hasTouch = false): Promise<Page> {
  const page = await shop.newPage({ hasTouch })
  await page.goto('/pin-login')
  await page.getByText('Entrez votre PIN').waitFor()
  return page
}

test('on a new till the owner makes the first account their own', async () => {
  const page = await shop.newPage()
  await page.goto('/')
  const fill = async (values: Record<string, string>) => {
    for (const [label, value] of Object.entries(values)) await page.getByLabel(label, { exact: true }).fill(value)
    await page.keyboard.press('Enter')
  }
  await fill({
    'Votre nom': 'Awa Koné',
    'E-mail': 'Titulaire@korvalo.local',
    'Mot de passe': 'lanterns',
    'Confirmer le mot de passe': 'lantern',
    'Code PIN (6 chiffres)': '111111',
    'Confirmer le code PIN': '11',
  })
  for (const fault of [
    'Choisissez votre propre e-mail',
    'Choisissez un autre mot de passe',
    'Les mots de passe ne correspondent pas',
    'Code trop facile à deviner',
    'Les codes ne correspondent pas',
  ]) {
    await page.getByText(fault).waitFor()
  }
  await expect.poll(() => page.getByLabel('E-mail').evaluate(field => field === document.activeElement)).toBe(true)
  await fill({
    'E-mail': ' Awa@Pharmacie.ci ',
    'Mot de passe': 'mangue verte',
    'Confirmer le mot de passe': 'mangue verte',
    'Confirmer le code PIN': pin,
    'Code PIN (6 chiffres)': '',
  })
  const press = await frenchDigits(page)
  await page.getByLabel('Code PIN (6 chiffres)').focus()
  for (const digit of pin) await press(digit)
  await page.getByRole('button', { name: 'Créer mon accès' }).click()
  await isSignedIn(page)
  await page.reload()
  await isSignedIn(page)
})

test('by e-mail and password, until signing out', async () => {
  const page = await shop.newPage()
  await page.goto('/products')
  await page.getByLabel('Email').fill(' awa@pharmacie.ci ')
  await page.getByLabel('Mot de passe', { exact: true }).fill('mangue')
  await page.keyboard.press('Enter')
  await page.getByText('Email ou mot de passe incorrect').waitFor()
  expect(new URL(page.url()).pathname).toBe('/login')
  await page.getByLabel('Mot de passe', { exact: true }).fill('mangue verte')
  await page.getByRole('button', { name: 'Se connecter' }).click()
  await signOutButton(page).click()
  await page.waitForURL('**/login')
  await page.goto('/settings')
  await page.waitForURL('**/login')
})

test('by PIN on the pad, with a finger', async () => {
  const page = await openPinPage(true)
  await page.keyboard.type('999999')
  await page.getByText('PIN incorrect').waitFor()
  await page.keyboard.press('Backspace')
  expect(await page.getByText('PIN incorrect').isVisible()).toBe(true)
  for (const digit of pin) await page.getByRole('button', { name: digit, exact: true }).tap()
  await isSignedIn(page)
})

test('by PIN on a French keyboard, where a held key gives one digit and a scanned code none', async () => {
  const page = await openPinPage()
  await scan(page, '3400930000007')
  await page.getByRole('img', { name: '0 chiffre saisi sur 6' }).waitFor()
  expect(await page.getByText('PIN incorrect').count()).toBe(0)
  const press = await frenchDigits(page)
  await press('2')
  await press('2', true)
  await press('2', true)
  await page.getByRole('img', { name: '1 chiffre saisi sur 6' }).waitFor()
  for (const digit of pin.slice(1)) await press(digit)
  await isSignedIn(page)
})

test('a duplicated tab has its own sign-in', async () => {
  const page = await signIn(await shop.newPage(), '/settings', { name: 'Awa Koné', pin })
  const [copy] = await Promise.all([page.waitForEvent('popup'), page.evaluate(() => void window.open('/settings'))])
  await copy.waitForURL('**/login')
  await page.reload()
  await isSignedIn(page)
})

test.each(['the same', 'a newer'])(
  'after a restart of the host %s page asks who is there, and loses nothing that it can keep',
  async build => {
    const data = testFolder()
    const till = await startTill({ KORVALO_DATA: data })
    const page = await shop.newPage({ baseURL: till.address })
    await signIn(page, '/customers/create')
    await page.getByTestId('customer-name').click()
    await page.keyboard.type('Awa')
    withDatabase(till, db => db.exec('update users set pin_code = null'))
    // Who stays, when the browser asks.
    page.on('dialog', dialog => dialog.dismiss())
    if (build === 'a newer') {
      await page.route('/', async route => {
        const response = await route.fetch().catch(() => undefined)
        await (response ? route.fulfill({ response, body: 'newer' }) : route.abort())
      })
    }
    await till.kill()
    await page.getByText('La caisse ne répond plus').waitFor()
    const restarted = await startTill({ KORVALO_DATA: data, KORVALO_PORT: String(till.port) })
    if (build === 'a newer') await page.waitForURL('**/login')
    else {
      const question = page.getByTestId('sign-in-again')
      await question.getByRole('textbox', { name: 'Mot de passe' }).fill('lanterns')
      await question.getByRole('button', { name: 'Continuer' }).click()
      await page.getByTestId('sign-in-again').waitFor({ state: 'detached' })
      await page.keyboard.type(' Koné')
      await page.getByTestId('customer-save').click()
      await page.getByText('Awa Koné', { exact: true }).waitFor()
    }
    await page.close()
    await restarted.stop()
  },
)
