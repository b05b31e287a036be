/*
 * Runs a whole host on a folder of its own and sends it category saves over the link, to check
 * that a call repeated under its key is carried out once, and refused when its values differ.
 */
import { expect, test } from 'vitest'
import { readConfig } from './config'
import { startHost } from './startHost'
import { testFolder } from './testFolder'
import { testPage } from './testPage'

test('what is sent again with its key is recorded once, and never with other values', async () => {
  const config = readConfig({ KORVALO_DATA: testFolder(), KORVALO_PORT: '0' })
  const host = await startHost(config, () => (_, response) => response.end())
  const page = await testPage(host.address)
  await page.call('auth.loginWithPin', 1, config.ownerPin)
  const save = (key: string, name: string) =>
    page.callWithKey(key, 'categories.save', { name, description: '', color: '#123456' })
  const names = async () => {
    const { categories } = await page.call('catalogue.lookups')
    return categories.map((category: { name: string }) => category.name)
  }

  // The refused save has to free its key, or 'a' could not be used again just below with a good
  // name.
  await expect(save('a', '')).rejects.toThrow('Le nom est requis')
  await Promise.all([save('a', 'Solaires'), save('a', 'Solaires')])
  await save('a', 'Solaires')
  await expect(save('a', 'Bébé')).rejects.toThrow('C’est déjà enregistré')
  expect(await names()).toEqual(['Solaires'])
  // Names need not be unique: under a new key the same save adds a second category.
  await save('b', 'Solaires')
  expect(await names()).toEqual(['Solaires', 'Solaires'])

  page.close()
  await host.close()
})
