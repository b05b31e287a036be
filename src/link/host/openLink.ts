import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'
import { createBirpc } from 'birpc'
import { type WebSocket, WebSocketServer } from 'ws'
import { decode, encode, type HostSide, type PageSide } from '../protocol'
import { onChanged } from './events'
import { keepPage, type Page, pageWithId } from './pages'

/** Answers one call of a page. */
export type AnswerCall = (page: Page, ...call: Parameters<HostSide['call']>) => Promise<unknown>

/** Answers the calls of every page that `isAllowed` lets in, and tells it what changes. Gives the function that ends it. */
export function openLink(server: Server, answer: AnswerCall, isAllowed: (request: IncomingMessage) => boolean) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 * 1024 })

  server.on('upgrade', (request, socket, head) => {
    const id = /^\/link\?page=([\w-]+)$/.exec(request.url ?? '')?.[1]
    if (!id || !isAllowed(request)) return socket.destroy()
    sockets.handleUpgrade(request, socket, head, webSocket => linkTo(webSocket, socket, pageWithId(id), answer))
  })

  return () => {
    for (const webSocket of sockets.clients) webSocket.terminate()
  }
}

/** An answer leaves with what was told just before it: each leaving takes the system longer than most calls take here. */
function sendTogether(socket: Duplex): void {
  if (socket.writableCorked > 0) return
  socket.cork()
  process.nextTick(() => socket.uncork())
}

function linkTo(webSocket: WebSocket, socket: Duplex, page: Page, answer: AnswerCall): void {
  // Without a prototype: whatever a page names is looked up in it, be it `valueOf`.
  const calls: HostSide = Object.assign(Object.create(null), {
    call: (...call: Parameters<HostSide['call']>) => answer(page, ...call),
  })
  const remote = createBirpc<PageSide, HostSide>(calls, {
    post: message => {
      sendTogether(socket)
      webSocket.send(message)
    },
    on: receive =>
      webSocket.on('message', async message => {
        try {
          await receive(message)
        } catch (error) {
          console.error(error)
          webSocket.terminate()
        }
      }),
    serialize: encode,
    deserialize: decode,
    eventNames: ['changed'],
  })
  webSocket.on('error', () => webSocket.terminate())
  webSocket.on(
    'close',
    keepPage(page, () => webSocket.terminate()),
  )
  webSocket.on(
    'close',
    onChanged(changes => remote.changed(changes)),
  )
}
