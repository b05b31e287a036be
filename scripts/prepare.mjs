// Installs and builds what is missing or out of date. Runs before any package is there: Node alone.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join, sep } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

// What the build tools run on.
const [major, minor] = process.versions.node.split('.').map(Number)
if (!((major === 20 && minor >= 19) || (major === 22 && minor >= 12) || major > 22)) {
  stop(`Korvalo a besoin de Node 20.19, 22.12 ou plus récent : celui-ci est en version ${process.versions.node}.`)
}

export function stop(message) {
  console.error(message)
  process.exit(1)
}

/** Does the work when its traces differ from those of the last time it succeeded. */
async function whenChanged(name, trace, work) {
  if (isDone(name, trace)) return
  const stamp = stampOf(name)
  mkdirSync(dirname(stamp), { recursive: true })
  writeFileSync(stamp, '')
  await work()
  writeFileSync(stamp, trace)
}

const stampOf = name => join(root, 'node_modules', '.korvalo', name)
const isDone = (name, trace) => existsSync(stampOf(name)) && readFileSync(stampOf(name), 'utf8') === trace

/** Two builds at once, as after a double click, would spoil each other: the second waits, and finds the work done. */
async function buildWhenChanged(name, trace, work) {
  if (isDone(name, trace)) return
  const { default: Database } = await import('better-sqlite3')
  // The system takes this lock back however the process ends.
  const lock = new Database(stampOf('lock'), { timeout: 10 * 60_000 })
  lock.exec('BEGIN EXCLUSIVE')
  await whenChanged(name, trace, work)
  lock.close()
}

export async function install() {
  const lock = readFileSync(join(root, 'package-lock.json'))
  const trace = createHash('sha256').update(lock).update(process.version).digest('hex')
  try {
    await whenChanged('install', trace, () => {
      console.error('Installation de Korvalo…')
      npm('install', '--include=dev', '--no-audit', '--no-fund')
      // What was built for another version of Node stays as it is when npm finds it in place.
      if (!databaseLoads()) npm('rebuild', 'better-sqlite3')
      if (!databaseLoads()) stop('Le module de la base de données ne fonctionne pas avec cette version de Node.')
    })
  } catch (fault) {
    stop(reasonFor(String(fault)))
  }
}

function npm(...args) {
  const options = { cwd: root, encoding: 'utf8', shell: process.platform === 'win32' }
  const { status, stderr, error } = spawnSync('npm', [...args, '--loglevel=error'], options)
  if (status !== 0) stop(reasonFor(stderr || String(error)))
}

/** In a process of its own: a module that has failed to load in this one can't be replaced here. */
function databaseLoads() {
  const open = "new (require('better-sqlite3'))(':memory:')"
  return spawnSync(process.execPath, ['-e', open], { cwd: root }).status === 0
}

function reasonFor(fault) {
  const reasons = [
    [/EACCES|EPERM|EROFS/, `Korvalo ne peut pas écrire dans son dossier ${root} : vérifiez ses droits.`],
    [/ENOSPC/, 'Le disque est plein : libérez de la place, puis relancez Korvalo.'],
    [
      /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ENETUNREACH/,
      'Korvalo a besoin d’Internet pour s’installer : vérifiez la connexion, puis relancez-le.',
    ],
    [/gyp ERR/, 'Korvalo a besoin d’un compilateur C++ et de Python pour s’installer.'],
  ]
  return reasons.find(([trace]) => trace.test(fault))?.[1] ?? `L’installation n’a pas abouti :\n${fault}`
}

/** Builds the page and the host, each only when a file that it is made of has changed. */
export async function build() {
  const common = ['package.json', 'package-lock.json', 'vite.config.ts', 'tsconfig.json'].map(file =>
    trace(join(root, file)),
  )
  const sources = filesBelow(join(root, 'src')).filter(file => !file.includes('.test.'))
  const isIn = room => file => file.includes(`${sep}${room}${sep}`)
  const page = [
    ...sources.filter(file => !isIn('host')(file)),
    join(root, 'index.html'),
    ...filesBelow(join(root, 'public')),
  ]
  const host = sources.filter(file => !isIn('page')(file) && !file.endsWith('x') && !file.endsWith('.css'))

  await buildWhenChanged('page', [...common, ...page.map(trace)].join('\n'), async () => {
    const { build } = await loadVite()
    await build({ root, logLevel: 'error' })
  })
  await buildWhenChanged('host', [...common, ...host.map(trace)].join('\n'), async () => {
    const { build } = await loadVite()
    await build({
      root,
      logLevel: 'error',
      build: {
        ssr: true,
        rolldownOptions: { input: ['src/app/host/main.ts', 'src/app/host/worker.ts'] },
        outDir: 'build/host',
        emptyOutDir: false,
        target: 'node20',
        copyPublicDir: false,
        minify: false,
      },
      ssr: { noExternal: true, external: ['better-sqlite3', 'bwip-js', 'koffi', 'pdfmake', 'serialport'] },
    })
    forgetOldest(join(root, 'build/host/assets'))
  })
}

/** A till that was opened before this build still loads its own parts, such as what draws invoices. */
function forgetOldest(folder) {
  const byAge = filesBelow(folder).sort((one, other) => statSync(other).mtimeMs - statSync(one).mtimeMs)
  for (const file of byAge.slice(100)) rmSync(file)
}

/** Loaded when needed: a till that is up to date starts without it. */
const loadVite = () => import(pathToFileURL(join(root, 'node_modules/vite/dist/node/index.js')).href)

function filesBelow(folder) {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => join(entry.parentPath, entry.name))
    .sort()
}

function trace(file) {
  const { size, mtimeMs } = statSync(file)
  return `${file} ${size} ${mtimeMs}`
}
