import { expect, test } from 'vitest'
import { testPage } from '../src/link/host/testPage'
import { openShop } from './browser'
import { scan } from './scan'
import { owner, signIn } from './signIn'
import { withDatabase } from './till'
import { typeByHand } from './typeByHand'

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
  await expect.poll(() => owner.getByLabel('Code PIN').inputValue()).toBe('')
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

  await owner.goto('/users')
  await owner.getByTestId('user-edit-2').click()
  await owner.getByLabel('Code PIN').fill('774411')
  await owner.getByRole('button', { name: 'Enregistrer' }).click()
  await cashier.getByTestId('sign-in-again').waitFor()
  await typeByHand(cashier, '774411')
  await cashier.getByTestId('sign-in-again').waitFor({ state: 'detached' })
  await cashier.getByText('Préfixe des numéros de ticket').waitFor()
})

test('what a right has shown goes out of view when it is taken away', async () => {
  const { call } = await testPage(shop.till.address)
  await call('opening.open')
  await call('auth.loginWithPin', 1, owner.pin)
  const allow = (right: string, isAllowed: boolean) =>
    call('rolePermissions.setRolePermission', 'vendeur', right, isAllowed)
  await allow('sales.view_all', true)
  await allow('repairs.unlock_code', true)
  const roleId = withDatabase(shop.till, db => db.prepare("select id from roles where slug = 'vendeur'").pluck().get())
  const seller = { name: 'Binta Sy', email: 'binta@pharmacie.ci', password: 'mangue', pin: '130542' }
  await call('users.createUser', { ...seller, roleId, isActive: true })
  const device = { customerId: null, customerName: 'Moussa', problem: 'Écran cassé', unlockCode: '2580' }
  const id = await call('repairs.create', { ...device, estimatedPrice: 0, promisedAt: null, technicianId: 1 }, 0, null)

  const page = await signIn(await shop.newPage(), '/sales', seller)
  await page.getByRole('button', { name: 'Filtrer' }).click()
  await page.getByRole('button', { name: owner.name }).click()
  await page.getByRole('button', { name: 'Appliquer les filtres' }).click()
  const chosenSeller = page.getByRole('button', { name: 'Retirer le filtre utilisateur' })
  await chosenSeller.waitFor()
  await allow('sales.view_all', false)
  await chosenSeller.waitFor({ state: 'hidden' })

  await page.goto(`/repairs/${id}`)
  await page.getByTestId('repair-show-code').click()
  await page.getByText('2580').waitFor()
  await allow('repairs.unlock_code', false)
  await page.getByText('2580').waitFor({ state: 'hidden' })
})
