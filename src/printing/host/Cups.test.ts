import { afterEach, expect, test, vi } from 'vitest'
import { testFolder } from '../../data/testFolder'
import { Cups } from './Cups'
import { testCups } from './testCups'

const cups = new Cups()
/**
 * Gives up after a millisecond, so a printer that never takes its ticket doesn't hold up the test.
 */
const soon = () => AbortSignal.timeout(1)
afterEach(() => void vi.unstubAllEnvs())

test('a ticket reaches an installed printer as it is, or leaves its queue', async () => {
  const { path, read } = testCups(testFolder())
  vi.stubEnv('PATH', path)
  expect([await cups.installedPrinters(), await cups.defaultPrinter()]).toEqual([['Eteinte', 'Ticket'], 'Ticket'])

  // Bytes such as 0x00 and 0xff are no valid text and would be lost if the ticket were ever
  // treated as such.
  const ticket = Uint8Array.of(0x1b, 0x40, 0x00, 0xff, 0x0a)
  await cups.print('Ticket', 'Korvalo - "Dépôt" $HOME', ticket, soon())
  expect([...read('Ticket')]).toEqual([...ticket])
  // The quotes and $HOME arrive unchanged, which shows that no shell has read the title.
  expect(read('title').toString()).toBe('Korvalo - "Dépôt" $HOME\n')

  await expect(cups.print('Eteinte', 'Korvalo', ticket, soon())).rejects.toThrow('Imprimante arrêtée')
  // The refused ticket has been taken back and can't print later.
  expect(read('queue').toString()).toBe('')
  await expect(cups.print('Absente', 'Korvalo', ticket, soon())).rejects.toThrow(
    'Imprimante « Absente » introuvable sur ce PC',
  )
})

test('a PC without a print system says so', async () => {
  // An empty folder as PATH, so none of the commands can be found.
  vi.stubEnv('PATH', testFolder())
  const message = 'Ce PC n’a pas de système d’impression : installez CUPS'
  await expect(cups.installedPrinters()).rejects.toThrow(message)
  await expect(cups.print('Ticket', 'Korvalo', new Uint8Array(10), soon())).rejects.toThrow(message)
})
