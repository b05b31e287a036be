import { expect, test } from 'vitest'
import { openShop } from './browser'
import { scan } from './scan'
import { signIn } from './signIn'

const shop = openShop()

test('the owner adds a cashier, who signs in by PIN and gets a right while working', async () => {
  const owner = await signIn(await shop.newPage(), '/users')
  const cashier = await shop.newPage()
  await cashier.goto('/pin-login')

  await owner.getByRole('button', { name: 'Nouvel utilisateur' }).click()
  await owner.keyboard.type('Awa Koné')
  await owner.getByLabel('E-mail *').fill('awa@pharmacie.ci')
  await owner.getByLabel('Mot de passe *').fill('mangue')
  await owner.getByLabel('Code PIN').focus()
  await scan(owner, '3400930000007')
  expect(await owner.getByLabel('Code PIN').inputValue()).toBe('')
  await owner.getByLabel('Code PIN').fill('907718')
  await owner.keyboard.press('Enter')
  await owner.getByText("Choisissez un autre code PIN : celui-ci n'est pas disponible.").waitFor()
  await owner.getByLabel('Code PIN').fill('250611')
  await owner.getByRole('button', { name: 'Créer' }).click()
  await owner.getByText('awa@pharmacie.ci').waitFor()

  await cashier.getByRole('button', { name: 'Awa Koné' }).waitFor()
  await signIn(cashier, '/users', { name: 'Awa Koné', pin: '250611' })
  await cashier.waitForURL(url => url.pathname !== '/users')
  await cashier.goto('/settings')
  const sections = cashier.getByRole('navigation', { name: 'Sections' }).getByRole('button')
  await sections.getByText('Apparence').waitFor()
  expect(await sections.allInnerTexts()).toEqual(['Apparence', 'À propos'])

  await owner.goto('/roles')
  await owner.getByLabel('Caissier : Modifier les paramètres').click()
  await sections.getByText('Point de vente').click()
  await cashier.getByText('Préfixe des numéros de ticket').waitFor()

  await owner.goto('/activity')
  await owner.getByText('Caissier : Modifier les paramètres').waitFor()
  expect(await owner.getByRole('listitem').allInnerTexts()).toEqual([
    expect.stringMatching(/^Droit accordé\nCaissier : Modifier les paramètres\npar Pharmacien titulaire\n/),
    expect.stringMatching(/^Compte créé\nAwa Koné · Caissier\npar Pharmacien titulaire\n/),
  ])
})
