// The host's second thread, from its sources: for development and tests.
import { runnerImport } from 'vite'
import { root } from './prepare.mjs'

await runnerImport('src/app/host/worker.ts', { root, configFile: false, logLevel: 'error' })
