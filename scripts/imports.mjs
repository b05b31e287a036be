// Keeps the house in order: who may import what, and no import circles. Type imports weigh nothing and are free.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'

/** From the ground to the roof: a folder may use those before it. */
const storeys = [
  ...['common', 'ui', 'data', 'link'],
  ...['auth', 'settings', 'stock', 'customers', 'catalog', 'printing', 'till', 'purchasing', 'sync', 'cart'],
  ...['pharmacy', 'vouchers', 'checkout', 'documents', 'restaurant', 'repairs', 'pos', 'reports'],
  'app',
]

const src = join(dirname(dirname(fileURLToPath(import.meta.url))), 'src')
/**
 * Skips `import type`, but `import { type A, b }` counts, as do `export … from` and a bare `import
 * './x.css'`. The names may spread over several lines.
 */
const importLine = /^(?:import|export)\s(?!type\s)(?:[^'"]*?\sfrom\s)?\s*['"]([^'"]+)['"]/gm
const lazyImport = /\bimport\(\s*['"]([^'"]+)['"]/g
const browserPackages = /^(react|react-dom|react-router|zustand|@tanstack\/|@base-ui\/|lucide-react|barcode-detector)/

/** Tests and what only they use (`testPage.ts`) see the whole house. */
const isTest = file => /(\.test\.tsx?|(^|\/)test[A-Z]\w*\.ts)$/.test(file)
const files = readdirSync(src, { recursive: true })
  .map(file => file.replaceAll('\\', '/'))
  .filter(file => /\.tsx?$/.test(file) && !isTest(file))

/**
 * Keys are paths below `src` with forward slashes, the form that `resolve` returns, so looking a
 * target up here tells our own files from packages.
 */
const imports = new Map(files.map(file => [file, targetsOf(file, importLine)]))

function targetsOf(file, pattern) {
  const text = readFileSync(join(src, file), 'utf8')
  return [...text.matchAll(pattern)].map(([, target]) => resolve(file, target))
}

function resolve(from, target) {
  if (!target.startsWith('.')) return target
  const path = relative(src, join(src, dirname(from), target)).replaceAll('\\', '/')
  // From `cart/page/Cart.tsx`, `../../ui/Button` becomes `ui/Button.tsx`. The bare path comes
  // last, for targets that carry their extension, such as style sheets.
  return [`${path}.ts`, `${path}.tsx`, `${path}/index.ts`, path].find(file => existsSync(join(src, file))) ?? path
}

/**
 * What is neither host nor page is rules, which both may use. `data/` and `ui/` belong whole to
 * one side.
 */
function room(file) {
  if (file.startsWith('data/') || file.includes('/host/')) return 'host'
  if (file.startsWith('ui/') || file.includes('/page/')) return 'page'
  return 'rules'
}

function packageRoom(name) {
  if (name.startsWith('node:') || /^(better-sqlite3|drizzle-orm|pdfmake|serialport|ws$)/.test(name)) return 'host'
  return browserPackages.test(name) ? 'page' : 'rules'
}

const storey = file => storeys.indexOf(file.split('/')[0])

const faults = []
for (const [file, targets] of imports) {
  if (storey(file) < 0) faults.push(`${file}: its folder has no place in the house (scripts/imports.mjs)`)
  // Lazy imports obey the storeys and rooms too, but aren't stored in `imports`, so they can't
  // make a circle below.
  for (const target of [...targets, ...targetsOf(file, lazyImport)]) {
    const isOurs = imports.has(target)
    // Files of one storey may use each other. Rules may import rules alone; a page may import
    // pages and rules, a host file hosts and rules.
    const [from, to] = [room(file), isOurs ? room(target) : packageRoom(target)]
    if (isOurs && storey(target) > storey(file)) faults.push(`${file} may not import ${target}, which lies above it`)
    else if (to !== 'rules' && to !== from) faults.push(`${file} (${from}) may not import ${target} (${to})`)
  }
}

const done = new Set()
/**
 * Goes depth first, with `path` holding the files that led here. If a imports b, b imports c and c
 * imports b, the path a, b, c meets b again and the fault reads b → c → b. `done` spares files
 * whose imports have been followed to the end.
 */
function walk(file, path) {
  if (path.includes(file)) return faults.push(`Import circle: ${[...path.slice(path.indexOf(file)), file].join(' → ')}`)
  if (done.has(file)) return
  for (const target of imports.get(file) ?? []) if (imports.has(target)) walk(target, [...path, file])
  done.add(file)
}
for (const file of files) walk(file, [])

for (const fault of faults) console.error(fault)
process.exit(faults.length > 0 ? 1 : 0)
