import { randomBytes } from 'node:crypto'
import { createReadStream, statSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { pipeline } from 'node:stream'
import { StartFault } from '../../data/StartFault'
import type { HostFile } from '../../link/host/HostFile'
import { type AnswerCall, openLink } from '../../link/host/openLink'
import type { FileRoutes } from './files'

export type Answer = (request: IncomingMessage, response: ServerResponse) => void

export interface Server {
  address: string
  /** Opens the door: until then every request waits. */
  serve(calls: AnswerCall, files: () => FileRoutes, page: Answer): void
  close(): Promise<void>
}

/** That of the labels names each product to be printed: all 20,000, if the shop likes. */
const longestAddress = 1024 * 1024

/**
 * Listens on this machine alone. The cookie that comes with the page is asked of everything else, and a foreign
 * name in `Host` or `Origin` is refused: another site open in the same browser can reach this port too.
 */
export async function startServer(port: number): Promise<Server> {
  const launch = randomBytes(24).toString('base64url')
  let open: (answer: Answer) => void
  const door = new Promise<Answer>(resolve => {
    open = resolve
  })
  const server = createServer({ maxHeaderSize: longestAddress }, async (request, response) => {
    const answer = await door
    try {
      answer(request, response)
    } catch {
      refuse(response, 400)
    }
  })
  let endLink = () => {}
  await new Promise<void>((resolve, reject) => {
    server.once('error', error => reject(portFault(error, port)))
    server.listen(port, '127.0.0.1', resolve)
  })
  const ownPort = (server.address() as AddressInfo).port
  // A browser leaves the usual port out.
  const names = ['127.0.0.1', 'localhost'].map(name => (ownPort === 80 ? name : `${name}:${ownPort}`))
  // Cookies are shared by all ports of a machine, so each host has one of its own name.
  const cookie = `korvalo_${ownPort}=${launch}`

  const isOurs = ({ headers }: IncomingMessage) =>
    names.includes(headers.host ?? '') &&
    (headers.origin === undefined || names.some(name => headers.origin === `http://${name}`))
  const isLaunched = ({ headers }: IncomingMessage) => headers.cookie?.split('; ').includes(cookie) ?? false

  return {
    address: `http://${names[0]}`,
    serve(calls, files, page) {
      open((request, response) => {
        if (!isOurs(request)) return refuse(response, 403)
        const path = new URL(request.url ?? '/', 'http://host').pathname
        if (!path.startsWith('/files/')) {
          response.setHeader('Set-Cookie', `${cookie}; HttpOnly; SameSite=Strict; Path=/`)
          return page(request, response)
        }
        if (!isLaunched(request)) return refuse(response, 403)
        const [kind = '', id = ''] = path.slice('/files/'.length).split('/').map(decodeURIComponent)
        const routes = files()
        sendFile(response, Object.hasOwn(routes, kind) ? routes[kind]?.(id) : undefined)
      })
      endLink = openLink(server, calls, request => isOurs(request) && isLaunched(request))
    },
    close: () =>
      new Promise(resolve => {
        server.close(() => resolve())
        server.closeAllConnections()
        endLink()
      }),
  }
}

function portFault(error: NodeJS.ErrnoException, port: number): Error {
  if (error.code === 'EADDRINUSE') {
    return new StartFault(
      `Le port ${port} est déjà pris : Korvalo est peut-être déjà ouvert. Sinon, choisissez un autre port avec KORVALO_PORT.`,
    )
  }
  if (error.code === 'EACCES')
    return new StartFault(`Le port ${port} est réservé : choisissez-en un autre avec KORVALO_PORT.`)
  return error
}

function refuse(response: ServerResponse, status: number): void {
  response.writeHead(status).end()
}

function sendFile(response: ServerResponse, file: HostFile | undefined): void {
  const size = file && statSync(file.path, { throwIfNoEntry: false })?.size
  if (!file || size === undefined) return refuse(response, 404)
  response.writeHead(200, {
    'Content-Type': file.type,
    'Content-Length': size,
    'Cache-Control': 'no-cache',
    'X-Content-Type-Options': 'nosniff',
    ...(file.name && { 'Content-Disposition': `inline; filename*=UTF-8''${headerText(file.name)}` }),
  })
  // Either may end early: the file is then closed, and so is the answer.
  pipeline(createReadStream(file.path), response, () => {})
}

/** A name such as N'Guessan would end at its apostrophe. */
const headerText = (text: string) => encodeURIComponent(text).replaceAll("'", '%27')
