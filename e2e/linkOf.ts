import type { Page } from 'playwright-core'
import { decode } from '../src/link/protocol'

/**
 * The page's link to the till, from its next opening on. Once it is deaf, what the page sends arrives unanswered until
 * the link is opened anew, but what it has asked before is still answered; while it is slow, the answers wait until it
 * catches up.
 */
export async function linkOf(page: Page) {
  const link = { isDeaf: false, isSlow: false, hangUp() {}, catchUp() {} }
  await page.routeWebSocket(/link/, socket => {
    link.isDeaf = false
    const host = socket.connectToServer()
    const askedBefore = new Set<string>()
    socket.onMessage(message => {
      if (!link.isDeaf) askedBefore.add(callOf(message))
      host.send(message)
    })
    const late: (string | Buffer)[] = []
    host.onMessage(message => {
      if (link.isSlow) late.push(message)
      else if (!link.isDeaf || askedBefore.has(callOf(message))) socket.send(message)
    })
    link.catchUp = () => {
      link.isSlow = false
      for (const message of late.splice(0)) socket.send(message)
    }
    link.hangUp = () => void socket.close()
  })
  return link
}

const callOf = (message: string | Buffer) => (decode(message as Buffer) as { i: string }).i
