import { build, install } from './prepare.mjs'

await install()

if (process.argv.includes('--dev')) {
  await import('./develop.mjs')
} else {
  await build()
  const { leaveOnSignal, openTill } = await import('../build/host/main.js')
  const till = await openTill()
  leaveOnSignal(till.close)
}
