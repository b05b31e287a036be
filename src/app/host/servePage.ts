/*
 * Reads the folder of the built page into memory once, then answers requests from there: a known
 * file as it is, anything else with index.html as prepare returns it. As the folder isn't read
 * again, a new build shows only after another call of servePage.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { Answer } from './startServer'

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
}

const policy = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  // Product photos may lie at an address of the web.
  "img-src 'self' data: blob: http: https:",
  "worker-src 'self' blob:",
  "frame-ancestors 'none'",
].join('; ')

/** Serves the built page from memory; any address that isn't a file is a place inside the application. */
export function servePage(folder: string, prepare: (html: string) => string): Answer {
  const files = new Map(
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter(entry => entry.isFile())
      .map(entry => join(entry.parentPath, entry.name))
      .map(path => [path.slice(folder.length).replaceAll('\\', '/'), readFileSync(path)] as const),
  )
  const html = String(files.get('/index.html'))

  return (request, response) => {
    const path = new URL(request.url ?? '/', 'http://host').pathname
    // index.html counts as no file here, so that its own address also gives the prepared page and
    // not the raw one.
    const file = path === '/index.html' ? undefined : files.get(path)
    // Prepared again for each such request, so that changed preferences show on the next load.
    const body = file ?? prepare(html)
    // The year of caching, 31536000 seconds, needs both the /assets/ path and a file: an unknown
    // address under /assets/ gets the page, which must not be kept that long.
    response.writeHead(200, {
      'Content-Type': file ? (types[extname(path)] ?? 'application/octet-stream') : types['.html'],
      'Content-Security-Policy': policy,
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': path.startsWith('/assets/') && file ? 'max-age=31536000, immutable' : 'no-cache',
    })
    response.end(body)
  }
}
