import { expect, test } from 'vitest'
import { ServerClient } from './ServerClient'
import { testServer } from './testServer'

test('a server out of reach is named in the words of the till', async () => {
  const { url, stop } = await testServer()
  await stop()
  const ask = (address: string) => new ServerClient(address, 'key', 'device').request('/ping', { seconds: 5 })
  await expect(ask(url)).rejects.toThrow('le serveur ne répond pas')
  // Too long to be looked up: no name server has to answer in time.
  await expect(ask(`http://${'k'.repeat(64)}.invalid/api`)).rejects.toThrow('pas de connexion internet')
})
