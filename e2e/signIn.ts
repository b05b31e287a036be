import type { Page } from 'playwright-core'

export const owner = { name: 'Pharmacien titulaire', pin: '907718' }

/** Signs in with the PIN, then opens the page at this path. */
export async function signIn(page: Page, path = '/', user = owner): Promise<Page> {
  await page.goto('/pin-login')
  await page.getByRole('button', { name: user.name }).click()
  await page.getByText('Entrez votre PIN').waitFor()
  await page.keyboard.type(user.pin)
  await page.waitForURL(url => !url.pathname.endsWith('login'))
  if (path !== '/') await page.goto(path)
  return page
}
