// The till from its sources: the page follows every change at once, the host starts again after one of its own.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { createServer } from 'vite'
import { root } from './prepare.mjs'

const vite = await createServer({ root, logLevel: 'warn', appType: 'custom', server: { middlewareMode: true } })
const load = () => vite.ssrLoadModule('/src/app/host/main.ts')

async function open() {
  const { openTill } = await load()
  const { prepareHtml } = await vite.ssrLoadModule('/src/app/host/prepareHtml.ts')
  return openTill(preferences => (request, response) => {
    vite.middlewares(request, response, async () => {
      const html = await vite.transformIndexHtml('/', readFileSync(join(root, 'index.html'), 'utf8'))
      response.setHeader('Content-Type', 'text/html; charset=utf-8').end(prepareHtml(html, preferences))
    })
  })
}

let till = await open()
const { leaveOnSignal } = await load()
leaveOnSignal(() => till.close())

let pending
let restarted = Promise.resolve()
vite.watcher.on('change', file => {
  if (!vite.environments.ssr.moduleGraph.getModulesByFile(file)?.size) return
  clearTimeout(pending)
  pending = setTimeout(() => {
    restarted = restarted.then(restart).catch(error => console.error(error.message))
  }, 100)
})

/** The old host serves until the new one can be loaded: a slip of the pen stops nothing. */
async function restart() {
  await load()
  await till.close()
  till = await open()
}
