/*
 * Opens a link to a running host as a browser page would, and gives back functions that call its
 * services by name. It first fetches the address for a cookie, then opens the socket with that
 * cookie and a fresh page id, so each test page is a separate one to the host.
 */
import { createBirpc } from 'birpc'
import { WebSocket } from 'ws'
import { decode, encode, type HostSide, type PageSide, type SentRecording } from '../protocol'

/** A page without any screen, for tests and measurements: it calls whatever it likes. */
export async function testPage(address: string) {
  const answer = await fetch(address)
  const socket = new WebSocket(`${address.replace('http', 'ws')}/link?page=${crypto.randomUUID()}`, {
    headers: { cookie: String(answer.headers.get('set-cookie')?.split(';')[0]) },
  })
  // `ws` throws on a send while the socket is still connecting.
  await new Promise(resolve => socket.once('open', resolve))
  const remote = createBirpc<HostSide, PageSide>(
    { changed() {} },
    {
      post: message => socket.send(message),
      on: receive => socket.on('message', receive),
      serialize: encode,
      deserialize: decode,
    },
  )
  // biome-ignore lint/suspicious/noExplicitAny: any call, with any arguments
  const callWithKey = (key: string | SentRecording | undefined, name: string, ...args: any[]): Promise<any> => {
    // `quotes.save` becomes service `quotes` and method `save`.
    const [service = '', method = ''] = name.split('.')
    return remote.call(service, method, args, typeof key === 'string' ? { key } : key)
  }
  return {
    callWithKey,
    call: callWithKey.bind(undefined, undefined),
    close: () => socket.terminate(),
  }
}
