/*
 * Turns the upgrade requests of the HTTP server into WebSockets, with a birpc channel on each, and
 * leads the calls that arrive there to methods of the services. A call goes through answer, which
 * keeps recent answers by key, then callService, which wants a signed-in user unless the call is
 * an open one, and publicMethod, which finds the method. The other way, each socket listens for
 * changes and passes them to its page. The recorded answers belong to the module, so all pages
 * share them.
 */
import { createHash } from 'node:crypto'
import type { IncomingMessage, Server } from 'node:http'
import { createBirpc } from 'birpc'
import { WebSocketServer } from 'ws'
import { withApprovals } from '../../auth/host/approvals'
import { decode, encode, type HostSide, type PageSide } from '../link'
import { Refused } from '../Refused'
import { onChanged } from './events'
import { type Page, pageWithId, runForPage } from './pages'
import { openCalls, type Services } from './services'

/** Answers the calls of every page that `isAllowed` lets in, and tells it what changes. Gives the function that ends it. */
export function openLink(server: Server, services: Services, isAllowed: (request: IncomingMessage) => boolean) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 * 1024 })

  server.on('upgrade', (request, socket, head) => {
    const id = /^\/link\?page=([\w-]+)$/.exec(request.url ?? '')?.[1]
    // Without a page id of letters, digits, _ and -, or when isAllowed says no, the socket is
    // closed before any handshake.
    if (!id || !isAllowed(request)) return socket.destroy()
    sockets.handleUpgrade(request, socket, head, webSocket => {
      const page = pageWithId(id)
      const calls: HostSide = { call: async (...call) => answer(services, page, ...call) }
      const remote = createBirpc<PageSide, HostSide>(calls, {
        post: message => webSocket.send(message),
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
      // An error event that nobody listens to would be thrown, and could end the whole process.
      webSocket.on('error', () => webSocket.terminate())
      // onChanged subscribes at once and gives the function that unsubscribes, which thus becomes
      // the close handler.
      webSocket.on(
        'close',
        onChanged((topic, ids) => remote.changed(topic, ids)),
      )
    })
  })

  return () => {
    for (const webSocket of sockets.clients) webSocket.terminate()
  }
}

const recorded = new Map<string, { request: string; answer: Promise<unknown> }>()
const recordedKept = 500

/** A call that carries a key is carried out once: asked again with the same key, it gives the first answer. */
function answer(services: Services, page: Page, service: string, method: string, args: unknown[], key?: string) {
  const carryOut = () => callService(services, page, service, method, args)
  if (!key) return carryOut()
  const request = createHash('sha256')
    .update(encode([service, method, args]))
    .digest('hex')
  const known = recorded.get(key)
  if (known) {
    if (known.request === request) return known.answer
    throw new Refused('C’est déjà enregistré, avec les valeurs d’avant. Fermez et vérifiez avant de recommencer.')
  }
  const answer = carryOut()
  // Recorded before it settles, so that the same call sent again meanwhile waits for this one
  // instead of running a second time.
  recorded.set(key, { request, answer })
  // A failure frees the key for another try. The caller still gets the rejection, as it is given
  // answer itself and not this handled copy.
  answer.catch(() => recorded.delete(key))
  // A Map keeps the order of insertion, so the 501st key pushes out the oldest one.
  if (recorded.size > recordedKept) recorded.delete(recorded.keys().next().value as string)
  return answer
}

async function callService(services: Services, page: Page, service: string, method: string, args: unknown[]) {
  const target = publicMethod(services, service, method)
  if (!page.userId && !openCalls.has(`${service}.${method}`)) throw new Error('Connectez-vous pour continuer.')
  return runForPage(page, () => withApprovals(() => target(...args)))
}

/**
 * Looks only at the prototype right above the instance: methods inherited from further up, getters
 * and functions held in fields are not found. Each of these ends in the same error as an unknown
 * name.
 */
function publicMethod(services: Services, service: string, method: string): (...args: unknown[]) => unknown {
  const instance = Object.hasOwn(services, service) ? (services as Record<string, object>)[service] : undefined
  const found =
    instance &&
    method !== 'constructor' &&
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(instance), method)?.value
  if (typeof found !== 'function') throw new Error(`No such call: ${service}.${method}`)
  return found.bind(instance)
}
