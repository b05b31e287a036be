/*
 * Runs UpdateNotifier against a local HTTP server and reads the outcome from its state. The table
 * gives each answer of the site a fresh notifier and a single check. The second test takes one
 * notifier through a series of checks, each building on the state that the last one left, so its
 * steps can't change places.
 */
import { expect, test } from 'vitest'
import { build } from '../../../package.json'
import { isAnnounced } from '../UpdateState'
import { testServer } from './testServer'
import { UpdateNotifier } from './UpdateNotifier'

/**
 * One build above the installed one, so it counts as newer whatever package.json says.
 */
const manifest = { version: '9.9.9', build: build + 1, url: 'x', sha256: 'AB', size: 1 }
const latest = '/updates/korvalo/android/latest.json'

test.each([
  [
    { ...manifest, build },
    { status: 'upToDate', manifest: undefined },
  ],
  [manifest, { status: 'available', manifest: { version: '9.9.9', mandatory: false } }],
  [404, { status: 'error', errorMessage: 'Aucune version publiée pour le moment.' }],
  [500, { status: 'error', errorMessage: 'Serveur de mises à jour : erreur 500' }],
  [
    { ...manifest, build: '7' },
    { status: 'error', errorMessage: 'Fichier de version illisible.' },
  ],
  [
    { ...manifest, url: undefined },
    { status: 'error', errorMessage: 'Fichier de version illisible.' },
  ],
])('the site answering %j leads to %j', async (answer, state) => {
  const server = await testServer({ [latest]: answer })
  // The test server's url ends in /api, while the manifest lies under the root; the origin drops
  // that ending.
  const updates = new UpdateNotifier(new URL(server.url).origin)
  await updates.check()
  expect(updates.state()).toMatchObject(state)
})

test('a version put off stays so until there is none, but for a mandatory one', async () => {
  const server = await testServer({ [latest]: manifest })
  const updates = new UpdateNotifier(new URL(server.url).origin)
  await updates.check()
  expect(isAnnounced(updates.state())).toBe(true)
  updates.dismiss()
  await updates.check()
  expect(isAnnounced(updates.state())).toBe(false)
  // The server looks into this object at each request, so the next check already gets the
  // mandatory manifest.
  server.answers[latest] = { ...manifest, mandatory: true }
  await updates.check()
  expect(isAnnounced(updates.state())).toBe(true)

  // With the server gone the request itself fails. An error changes only the status and the
  // message, so the mandatory manifest found before is still in the state and still announced.
  await server.stop()
  await updates.check()
  expect(updates.state()).toMatchObject({ status: 'error', errorMessage: 'Pas de connexion internet.' })
  expect(isAnnounced(updates.state())).toBe(true)
})
