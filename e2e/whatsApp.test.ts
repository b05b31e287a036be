import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openUiPage } from './uiPage'

const ui = openUiPage()

async function openDialog(phone: string | null) {
  const page = await ui.newPage()
  await page.context().route('https://wa.me/**', route => route.fulfill({ body: 'WhatsApp' }))
  const saved: string[] = []
  await page.exposeFunction('savePhone', (typed: string) => void saved.push(typed))
  const opened = page.evaluate(
    phone => window.ui.showWhatsAppSendDialog(phone, (window as unknown as { savePhone: never }).savePhone),
    phone,
  )
  return { page, saved, opened }
}

const message = 'Bonjour%20Awa%2C%20il%20vous%20reste%204%20500%20FCFA%20%C3%A0%20r%C3%A9gler.'
const openButton = (page: Page) => page.getByTestId('whatsapp-open')

test('a number typed for a customer is kept, and WhatsApp opens on it', async () => {
  const { page, saved, opened } = await openDialog(null)
  const phone = page.getByTestId('whatsapp-phone')
  await page.getByText('Vide : vous choisirez le contact dans WhatsApp').waitFor()
  await phone.pressSequentially('tél. 07 08')
  await page.getByText('Numéro incomplet').waitFor()
  expect(await openButton(page).isDisabled()).toBe(true)
  await phone.fill('07 08 09 10 11')
  await page.getByText('Envoi au +2250708091011').waitFor()

  const [chat] = await Promise.all([page.waitForEvent('popup'), openButton(page).click()])
  expect(chat.url()).toBe(`https://wa.me/2250708091011?text=${message}`)
  expect(await chat.evaluate(() => window.opener)).toBeNull()
  expect([await opened, saved]).toEqual([true, ['07 08 09 10 11']])
})

test('a known number stays as it is, and a blocked window is not taken for a sent message', async () => {
  const { page, saved, opened } = await openDialog('08 09 10 11')
  expect(await page.getByText('Enregistrer ce numéro').count()).toBe(0)
  await page.evaluate(() => {
    window.open = () => null
  })
  await openButton(page).click()
  await page.getByText("WhatsApp n'a pas pu s'ouvrir.").waitFor()
  expect(await openButton(page).isEnabled()).toBe(true)
  await page.getByRole('button', { name: 'Annuler' }).click()
  expect([await opened, saved]).toEqual([false, []])
})
