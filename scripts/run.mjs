// Runs a TypeScript script of this folder: node scripts/run.mjs scripts/pictures.ts
import { findChromium } from './chromium.mjs'
import { build, install, root } from './prepare.mjs'

await install()
await build()
process.env.KORVALO_CHROMIUM = findChromium()
const { runnerImport } = await import('vite')
await runnerImport(process.argv[2], { root, configFile: false, logLevel: 'error' })
