import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { testFolder } from '../src/data/testFolder'
import { startInVain, startTill } from './till'

test('the host answers only its own page', async () => {
  const till = await startTill()
  const page = await fetch(till.address)
  const cookie = String(page.headers.get('set-cookie')).split(';')[0] as string
  const ask = async (headers: Record<string, string>, file = 'product-photos/1') =>
    (await fetch(`${till.address}/files/${file}`, { headers })).status

  const everyProduct = Array.from({ length: 20_000 }, (_, index) => index)
  expect((await fetch(`${till.address}/products/labels?ids=${everyProduct}`)).status).toBe(200)
  expect(await ask({})).toBe(403)
  expect(await ask({ cookie: `${cookie}x` })).toBe(403)
  expect(await ask({ cookie, origin: 'http://elsewhere.example' })).toBe(403)
  expect(await ask({ cookie })).toBe(404)
  expect(await (await fetch(`${till.address}/../package.json`)).text()).toContain('<div id="root">')
  expect(await ask({ cookie }, '%')).toBe(400)
  expect(await ask({ cookie }, 'constructor/1')).toBe(404)

  const link = new WebSocket(`${till.address.replace('http', 'ws')}/link?page=x`, { headers: { cookie } })
  await new Promise(resolve => link.once('open', resolve))
  link.send('no message')
  await new Promise(resolve => link.once('close', resolve))
  expect(await ask({ cookie })).toBe(404)

  await till.stop()
  expect(till.process.exitCode).toBe(0)
})

test('a start that can’t be says why in one sentence and touches nothing', async () => {
  const till = await startTill()
  const data = testFolder()
  const file = join(data, 'file')
  writeFileSync(file, '')
  const untouched = join(data, 'new')
  const unreadable = join(data, 'unreadable')
  mkdirSync(join(unreadable, 'support/preferences.db'), { recursive: true })
  const other = createServer().listen(0, '127.0.0.1')
  await new Promise(resolve => other.once('listening', resolve))
  const taken = String((other.address() as { port: number }).port)

  const cases: [Record<string, string>, RegExp][] = [
    [{ KORVALO_DATA: untouched, KORVALO_PORT: taken }, /^Le port \d+ est déjà pris.*$/],
    [{ KORVALO_DATA: untouched, KORVALO_PORT: 'abc' }, /^KORVALO_PORT doit être un numéro de port.*$/],
    [{ KORVALO_DATA: till.data, KORVALO_PORT: '0' }, /^Korvalo est déjà ouvert sur ces données.*$/],
    [{ KORVALO_DATA: file, KORVALO_PORT: '0' }, /^Korvalo ne peut pas écrire dans le dossier .*$/],
    [{ KORVALO_DATA: unreadable, KORVALO_PORT: '0' }, /^Korvalo ne peut pas ouvrir .* vérifiez le disque.*$/],
  ]
  for (const [environment, sentence] of cases) {
    const { says, code } = await startInVain(environment)
    expect(says).toMatch(sentence)
    expect(code).toBe(1)
  }
  expect(existsSync(untouched)).toBe(false)
  other.close()
  await till.stop()
})

test('an installation without a network says what it needs', () => {
  const folder = testFolder()
  for (const name of ['scripts', 'package.json', 'package-lock.json']) {
    cpSync(name, join(folder, name), { recursive: true })
  }
  const env = {
    ...process.env,
    npm_config_registry: 'http://127.0.0.1:1',
    npm_config_cache: join(folder, 'cache'),
    npm_config_fetch_retries: '0',
  }
  const { stderr, status } = spawnSync(process.execPath, ['scripts/start.mjs'], { cwd: folder, env, encoding: 'utf8' })
  expect(stderr).toMatch(/^Installation de Korvalo…\nKorvalo a besoin d’Internet pour s’installer.*\n$/)
  expect(status).toBe(1)
})

test('a till that npm started ends with it', async () => {
  const data = testFolder()
  const npm = spawn('npm', ['start'], { env: { ...process.env, KORVALO_DATA: data, KORVALO_PORT: '0' } })
  for await (const text of npm.stdout) if (String(text).includes('http:')) break
  npm.kill()
  // Once nobody is left who could say something.
  await once(npm, 'close')
  expect(existsSync(join(data, 'support/preferences.db-wal'))).toBe(false)
})
