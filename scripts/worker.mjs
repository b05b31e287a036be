// The host's second thread, from its sources: for development and tests.
import { createServer } from 'vite'
import { root } from './prepare.mjs'

const vite = await createServer({
  root,
  configFile: false,
  logLevel: 'error',
  appType: 'custom',
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, hmr: false, ws: false, watch: null, preTransformRequests: false },
})
await vite.ssrLoadModule('/src/app/host/worker.ts')
