// Keeps the house in order: who may import what, and no import circles. Type imports weigh nothing and are free.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'

const src = join(dirname(dirname(fileURLToPath(import.meta.url))), 'src')
const importLine = /^(?:import|export)\s(?!type\s)(?:[^'"]*?\sfrom\s)?\s*['"]([^'"]+)['"]/gm
const lazyImport = /\bimport\(\s*['"]([^'"]+)['"]/g
const browserPackages = /^(react|react-dom|react-router|zustand|@tanstack\/|@base-ui\/|lucide-react|barcode-detector)/

const files = readdirSync(src, { recursive: true })
  .map(file => file.replaceAll('\\', '/'))
  .filter(file => /\.tsx?$/.test(file) && !file.includes('.test.'))

const imports = new Map(files.map(file => [file, targetsOf(file, importLine)]))

function targetsOf(file, pattern) {
  const text = readFileSync(join(src, file), 'utf8')
  return [...text.matchAll(pattern)].map(([, target]) => resolve(file, target))
}

function resolve(from, target) {
  if (!target.startsWith('.')) return target
  const path = relative(src, join(src, dirname(from), target)).replaceAll('\\', '/')
  return [`${path}.ts`, `${path}.tsx`, `${path}/index.ts`, path].find(file => existsSync(join(src, file))) ?? path
}

function room(file) {
  if (file.startsWith('data/db/') || file.includes('/host/')) return 'host'
  if (file.includes('/page/') || (file.startsWith('ui/') && !isPure(file))) return 'page'
  return 'rules'
}

/** The formatters of `ui/` are rules: they touch neither browser nor screen. */
function isPure(file) {
  return file.endsWith('.ts') && !(imports.get(file) ?? []).some(target => browserPackages.test(target))
}

const faults = []
for (const [file, targets] of imports) {
  for (const target of [...targets, ...targetsOf(file, lazyImport)]) {
    const [from, to] = [room(file), imports.has(target) ? room(target) : packageRoom(target)]
    if (file.startsWith('ui/') && imports.has(target) && !target.startsWith('ui/'))
      faults.push(`${file}: ui/ knows no domain, so not ${target}`)
    else if (to !== 'rules' && to !== from) faults.push(`${file} (${from}) may not import ${target} (${to})`)
  }
}

function packageRoom(name) {
  if (name.startsWith('node:') || /^(better-sqlite3|drizzle-orm|ws$)/.test(name)) return 'host'
  return browserPackages.test(name) ? 'page' : 'rules'
}

const done = new Set()
function walk(file, path) {
  if (path.includes(file)) return faults.push(`Import circle: ${[...path.slice(path.indexOf(file)), file].join(' → ')}`)
  if (done.has(file)) return
  for (const target of imports.get(file) ?? []) if (imports.has(target)) walk(target, [...path, file])
  done.add(file)
}
for (const file of files) walk(file, [])

for (const fault of faults) console.error(fault)
process.exit(faults.length > 0 ? 1 : 0)
