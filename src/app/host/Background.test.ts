/*
 * Starts the real second thread and has it draw, so that the link, the lazy loading and the
 * layouts are tried together. One thread serves the whole test, a refused document in between
 * included.
 */
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { testFolder } from '../../data/testFolder'
import { readShopInfo } from '../../settings/ShopInfo'
import { Background } from './Background'

// From its sources, the thread takes seconds to load on a busy machine.
test('documents are drawn in the second thread, without a logo that is no picture', { timeout: 30_000 }, async () => {
  // No such file exists in the new folder: drawing reads nothing from the shop.
  const background = new Background(join(testFolder(), 'korvalo.db'))
  onTestFinished(() => background.close())
  const header = {
    name: 'Pharmacie du Plateau',
    address: null,
    phone: null,
    logo: Uint8Array.of(0x89, 1, 2),
    shopInfo: readShopInfo('{}'),
  }
  const document = {
    kind: 'quote',
    number: 'DEV-1',
    date: new Date(),
    clientName: 'Client',
    lines: [{ description: 'Étagère « Élan » −10\u202f%', quantity: 1, unitPrice: 500, taxRate: 0 }],
    subtotal: 500,
    discount: 0,
    taxAmount: 0,
    total: 500,
  }
  const bytes = await background.run.drawDocument('commercial', { document, header })
  expect(Buffer.from(bytes).toString('latin1', 0, 5)).toBe('%PDF-')
  // Without a document the layout throws in the thread, and the fault has to come back as a
  // rejection.
  await expect(background.run.drawDocument('commercial', {})).rejects.toThrow()
  const roll = await background.run.drawDocument('textTicket', [{ kind: 'rule' }])
  expect(roll.length).toBeGreaterThan(0)
})
