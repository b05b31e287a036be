/*
 * Drives a whole host over its real link, from the sign-in to the recorded row. The first test
 * follows keys through a refusal, a repetition and a restart; the second sends frames that no page
 * would send, and then asks whether the host still answers.
 */
import { afterEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { testFolder } from '../../data/testFolder'
import { testPage } from '../../link/host/testPage'
import { encode, type SentRecording } from '../../link/protocol'
import { readConfig } from './config'
import { type Host, startHost } from './startHost'

/**
 * Each call makes a new folder, so a test that restarts its host must keep the same settings. With
 * port 0 the system picks a free one.
 */
const config = () => readConfig({ KORVALO_DATA: testFolder(), KORVALO_PORT: '0' })
const hosts: Host[] = []
afterEach(async () => {
  // A host that the test has closed itself is closed here a second time.
  for (const host of hosts.splice(0)) await host.close()
})

async function start(settings: ReturnType<typeof config>) {
  const host = await startHost(settings, () => (_, response) => response.end())
  hosts.push(host)
  return host
}

async function signedInPage(host: Host, pin: string) {
  const page = await testPage(host.address)
  await page.call('auth.loginWithPin', 1, pin)
  const save = (key: string | SentRecording, name: string) =>
    page.callWithKey(key, 'categories.save', { name, description: '', color: '#123456' })
  const names = async () => {
    const { categories } = await page.call('catalogue.lookups')
    return categories.map((category: { name: string }) => category.name)
  }
  return { ...page, save, names }
}

test('what is sent again with its key is recorded once, a restart of the host later too', async () => {
  const settings = config()
  const host = await start(settings)
  const page = await signedInPage(host, settings.ownerPin)
  // A refused call leaves its key unused: the same 'a' records a category in the next line.
  await expect(page.save('a', '')).rejects.toThrow('Le nom est requis')
  await Promise.all([page.save('a', 'Solaires'), page.save('a', 'Solaires')])
  await page.save('b', 'Solaires')
  const isChanged = true
  // 'b' is recorded already, so the changed content can't be taken in any more. The unused 'c'
  // below goes through with the same mark.
  await expect(page.save({ key: 'b', isChanged }, 'Soins')).rejects.toThrow('sans vos derniers changements')
  await page.save({ key: 'c', isChanged }, 'Soins')
  page.close()
  await host.close()

  const later = await signedInPage(await start(settings), settings.ownerPin)
  await later.save('a', 'Solaires')
  // Two from 'a' and 'b', one from 'c': the repetition after the restart has added nothing.
  expect(await later.names()).toEqual(['Solaires', 'Solaires', 'Soins'])
  await expect(later.save('x'.repeat(65), 'Bébé')).rejects.toThrow('Not a key')
  later.close()
})

test('no frame of a page stops the host', async () => {
  const host = await start(config())
  const cookie = String((await fetch(host.address)).headers.get('set-cookie')?.split(';')[0])
  const frames = [
    encode({ t: 'q', i: '1', m: 'valueOf', a: [] }),
    encode({ t: 'q', i: '1', m: 'call', a: ['__proto__', 'toString', []] }),
    encode({ t: 'q', i: '1', m: 'call' }),
    encode(null),
    new Uint8Array([0xc1, 0xff]),
  ]
  for (const frame of frames) {
    const socket = new WebSocket(`${host.address.replace('http', 'ws')}/link?page=a`, { headers: { cookie } })
    await new Promise(resolve => socket.once('open', resolve))
    socket.send(frame)
    // An answer and a closed socket are both fine here; what counts is the new page below, which
    // must still be served.
    await new Promise(resolve => {
      socket.once('message', resolve)
      socket.once('close', resolve)
    })
    socket.terminate()
  }
  const page = await testPage(host.address)
  expect(await page.call('auth.signedIn')).toBeUndefined()
  page.close()
})
