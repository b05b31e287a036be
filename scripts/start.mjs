import { build, install } from './prepare.mjs'

if (process.env.npm_command) endWithShell()
start()

// Nothing is awaited outside of a function: a Node too old for that has to read this far to be told so.
async function start() {
  await install()
  if (process.argv.includes('--dev')) return import('./develop.mjs')
  await build()
  const { leaveOnSignal, openTill } = await import('../build/host/main.js')
  const till = await openTill()
  leaveOnSignal(till.close)
}

/** Between npm and the till stands a shell, which dies of a signal without passing it on. */
function endWithShell() {
  const shell = process.ppid
  const watch = setInterval(() => {
    if (process.ppid === shell) return
    clearInterval(watch)
    process.kill(process.pid, 'SIGTERM')
  }, 100)
  watch.unref()
}
