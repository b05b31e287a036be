/*
 * Checks the words in which ServerClient reports a server it can't reach, and that a request
 * without an answer ends by its time limit or by closing.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { ServerClient } from './ServerClient'
import { testServer } from './testServer'

test('a server out of reach is named in the words of the till', async () => {
  // Starting a server and stopping it yields a local address where nothing listens any more.
  const { url, stop } = await testServer()
  await stop()
  const ask = (address: string) => new ServerClient(address, 'key', 'device').request('/ping', { seconds: 5 })
  await expect(ask(url)).rejects.toThrow('le serveur ne répond pas')
  // Too long to be looked up: no name server has to answer in time.
  await expect(ask(`http://${'k'.repeat(64)}.invalid/api`)).rejects.toThrow('pas de connexion internet')
})

test('a silent server is given up in time, however much memory is tidied meanwhile, and at once when the host stops', async () => {
  // The answer is a promise that never settles, so only the client itself can end the request.
  const { url } = await testServer({ '/ping': () => new Promise(() => undefined) })
  const client = new ServerClient(url, 'key', 'device')
  const outcomeOf = (seconds: number) => client.request('/ping', { seconds }).catch(({ message }) => message)
  // With this flag set, a fresh context has the gc function. Collecting during the wait shows
  // whether the time limit survives it.
  setFlagsFromString('--expose_gc')
  const collectGarbage = runInNewContext('gc')
  const late = outcomeOf(0.5)
  for (const _ of [1, 2, 3]) {
    await pause(50)
    collectGarbage()
  }
  // The race makes a lost time limit show up as 'still waiting' instead of hanging the test.
  expect(await Promise.race([late, pause(3000, 'still waiting')])).toBe('le serveur ne répond pas')
  const running = outcomeOf(60)
  client.close()
  // One request was under way when the client closed, the other begins afterwards; both have to
  // end at once, not after their 60 seconds.
  for (const ended of [running, outcomeOf(60)]) expect(await ended).toMatch(/abort/)
})
