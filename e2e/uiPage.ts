import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { servePage } from '../src/app/host/servePage'

/**
 * Serves a page with nothing on it but what `src/ui/` can open over one, as the host serves the application:
 * for what no screen leads to without a long way round.
 */
export async function serveUiPage() {
  const outDir = mkdtempSync(join(tmpdir(), 'korvalo-'))
  await build({ root: 'e2e/uiPage', configFile: 'vite.config.ts', logLevel: 'error', build: { outDir } })
  const server = createServer(servePage(outDir, html => html)).listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      server.close()
      rmSync(outDir, { recursive: true })
    },
  }
}
