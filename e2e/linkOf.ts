import type { Page } from 'playwright-core'

/**
 * The page's link to the till, from its next opening on. Once it is deaf, what the page sends arrives unanswered until
 * the link is opened anew; while it is slow, the answers wait until it catches up.
 */
export async function linkOf(page: Page) {
  const link = { isDeaf: false, isSlow: false, hangUp() {}, catchUp() {} }
  await page.routeWebSocket(/link/, socket => {
    link.isDeaf = false
    const host = socket.connectToServer()
    socket.onMessage(message => host.send(message))
    const late: (string | Buffer)[] = []
    host.onMessage(message => {
      if (link.isSlow) late.push(message)
      else if (!link.isDeaf) socket.send(message)
    })
    link.catchUp = () => {
      link.isSlow = false
      for (const message of late.splice(0)) socket.send(message)
    }
    link.hangUp = () => void socket.close()
  })
  return link
}
