// Everything that must hold before a change lands.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { build, install, root } from './prepare.mjs'

// Vitest is imported only further down, with `await import`: a static import would be resolved
// before install has run.
await install()
const { findChromium } = await import('./chromium.mjs')
process.env.KORVALO_CHROMIUM = findChromium()

// These run side by side, and the first check that fails ends the process without waiting for the
// others.
await Promise.all([
  check('Types', 'tsc', '--noEmit'),
  check('Lint', 'biome', 'ci', '--colors=off', '--error-on-warnings', '.'),
  check('Imports', 'node', 'scripts/imports.mjs'),
  build(),
])

const { startVitest } = await import('vitest/node')
const vitest = await startVitest('test', process.argv.slice(2), { root, watch: false })
const files = vitest.state.getTestModules()
const tests = files.flatMap(file => [...file.children.allTests()])
const count = state => tests.filter(test => test.result().state === state).length
// A file that can't be loaded has no test that could fail.
const faults = [...files.flatMap(file => file.errors()), ...vitest.state.getUnhandledErrors()]
const failed = count('failed') + faults.length
await vitest.close()
if (tests.length === 0) console.error('No test was run.')
console.log(`${count('passed')} passed, ${failed} failed`)
// A run without a single test fails too, for instance when the arguments match no file.
process.exit(tests.length > 0 && failed === 0 && files.every(file => file.ok()) ? 0 : 1)

function check(name, command, ...args) {
  return new Promise(resolve => {
    const program = command === 'node' ? process.execPath : join(root, 'node_modules/.bin', command)
    const run = spawn(program, args, { cwd: root })
    let output = ''
    for (const stream of [run.stdout, run.stderr]) stream.on('data', text => (output += text))
    // `close` comes once both streams have ended, so the output is complete by then. A program
    // stopped by a signal has the code null, and counts as failed.
    run.on('close', code => {
      if (code === 0) return resolve()
      console.error(`${name} :\n${output}`)
      process.exit(1)
    })
  })
}
