import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { onTestFinished } from 'vitest'

interface Received {
  path: string
  headers: IncomingMessage['headers']
  // biome-ignore lint/suspicious/noExplicitAny: whatever JSON was sent
  body: any
}

/** A status with what it says. */
export class Reply {
  constructor(
    readonly status: number,
    readonly body: unknown,
  ) {}
}

/** An answer: a text as it is, anything else as JSON; a number is a status. */
type Answer = unknown | ((request: Received) => unknown)

/** For tests: a server of the maker's that answers what it is told to, and remembers what it was asked. */
export async function testServer(answers: Record<string, Answer> = {}) {
  const received: Received[] = []
  const server = createServer(async (request, response) => {
    const chunks = await request.toArray()
    const text = Buffer.concat(chunks).toString()
    const call = { path: request.url ?? '', headers: request.headers, body: text && JSON.parse(text) }
    received.push(call)
    const known = answers[call.path.replace(/^\/api|\?.*/g, '')] ?? usualAnswers[call.path.replace(/^\/api|\?.*/g, '')]
    const answer = typeof known === 'function' ? await known(call) : known
    const { status, body } =
      answer instanceof Reply ? answer : new Reply(typeof answer === 'number' ? answer : 200, answer)
    response.statusCode = status
    response.end(typeof body === 'string' ? body : JSON.stringify(body))
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const stop = () => {
    server.closeAllConnections()
    return new Promise(resolve => server.close(resolve))
  }
  onTestFinished(async () => {
    await stop()
  })
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/api`,
    answers,
    received,
    stop,
    /** Of the requests to this path. */
    bodies: (path: string) => received.filter(call => call.path === `/api${path}`).map(call => call.body),
  }
}

const usualAnswers: Record<string, Answer> = {
  '/ping': 'ok',
  '/sync/push': { success: true },
  '/sync/status': { stats: {} },
  '/catalog/pull': { success: true, items: [] },
  '/restocks/pull': { restocks: [] },
  '/restocks/ack': {},
}
