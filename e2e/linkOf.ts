import type { Page } from 'playwright-core'

/** The page's link to the till, from its next opening on. While it is deaf, what the page sends arrives unanswered. */
export async function linkOf(page: Page) {
  const link = { isDeaf: false, hangUp() {} }
  await page.routeWebSocket(/link/, socket => {
    const host = socket.connectToServer()
    socket.onMessage(message => host.send(message))
    host.onMessage(message => link.isDeaf || socket.send(message))
    link.hangUp = () => void socket.close()
  })
  return link
}
