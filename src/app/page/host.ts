import { onlineManager, QueryClient } from '@tanstack/react-query'
import { type BirpcReturn, createBirpc } from 'birpc'
import { useState } from 'react'
import { create } from 'zustand'
import type { Services } from '../host/services'
import { decode, encode, type HostSide, type PageSide } from '../link'
import type { Topic } from '../topics'
import { pageId } from './pageId'

type Remote<Service> = {
  [Name in keyof Service as Service[Name] extends (...args: never[]) => unknown ? Name : never]: Service[Name] extends (
    ...args: infer Arguments
  ) => infer Result
    ? (...args: Arguments) => Promise<Awaited<Result>>
    : never
}
export type Host = { [Name in keyof Services]: Remote<Services[Name]> }

/** `lost` is only said of a host that had answered before. */
export const useLink = create<{ state: 'opening' | 'open' | 'lost' }>(() => ({ state: 'opening' }))

export const queries = new QueryClient({
  defaultOptions: {
    // What the page has read stays true until the host says that it has changed.
    queries: {
      staleTime: Number.POSITIVE_INFINITY,
      refetchOnWindowFocus: false,
      retry: (_, error) => error.name === 'LinkLost',
    },
  },
})

const changeListeners = new Set<(topic: Topic, ids: number[] | undefined) => void>()

/** For what is patched row by row instead of read again. */
export function onChanged(listener: (topic: Topic, ids: number[] | undefined) => void): () => void {
  changeListeners.add(listener)
  return () => changeListeners.delete(listener)
}

const pageSide: PageSide = {
  changed(topic, ids) {
    queries.invalidateQueries({ queryKey: [topic] })
    for (const tell of changeListeners) tell(topic, ids)
  },
}

let remote: Promise<BirpcReturn<HostSide, PageSide>>
let announce: (remote: BirpcReturn<HostSide, PageSide>) => void
const awaitLink = () => {
  remote = new Promise(resolve => {
    announce = resolve
  })
}
awaitLink()

/** Opens the link to the host, and opens it again whenever it is lost. */
export function openLink(): void {
  const socket = new WebSocket(`ws://${location.host}/link?page=${pageId()}`)
  socket.binaryType = 'arraybuffer'
  let link: BirpcReturn<HostSide, PageSide> | undefined

  socket.onopen = () => {
    link = createBirpc<HostSide, PageSide>(pageSide, {
      post: message => socket.send(message),
      on: receive => socket.addEventListener('message', event => receive(event.data)),
      serialize: encode,
      deserialize: data => decode(new Uint8Array(data)),
      timeout: -1,
    })
    announce(link)
    hostIsHere()
  }
  socket.onclose = () => {
    if (link) {
      awaitLink()
      hostIsAway()
      link.$close(linkLost())
    }
    setTimeout(openLinkAgain, 500)
  }
}

function hostIsHere(): void {
  const wasLost = useLink.getState().state === 'lost'
  useLink.setState({ state: 'open' })
  onlineManager.setOnline(true)
  if (wasLost) queries.invalidateQueries()
}

function hostIsAway(): void {
  useLink.setState({ state: 'lost' })
  onlineManager.setOnline(false)
}

/** A host that has started anew gives its cookie with the page, which may be a newer one than this. */
async function openLinkAgain(): Promise<void> {
  const html = await fetch('/').then(
    answer => answer.text(),
    () => undefined,
  )
  const script = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.getAttribute('src')
  if (html && !html.includes(`src="${script}"`)) location.reload()
  else openLink()
}

const linkLost = () =>
  Object.assign(new Error('La caisse ne répond pas : réessayez dans un instant.'), {
    name: 'LinkLost',
  })

async function call(service: string, method: string, args: unknown[], key?: string): Promise<unknown> {
  if (useLink.getState().state === 'lost') throw linkLost()
  const link = await remote
  const waiting = setTimeout(askWhetherAlive, 3000)
  return link.call(service, method, args, key).finally(() => clearTimeout(waiting))
}

let isAsking = false

/** Long work lets the host answer something else meanwhile. One that answers nothing is away, until it does. */
async function askWhetherAlive(): Promise<void> {
  if (isAsking) return
  isAsking = true
  const link = remote
  const away = setTimeout(hostIsAway, 2000)
  await fetch('/icon.svg', { method: 'HEAD', cache: 'no-store' }).catch(() => undefined)
  clearTimeout(away)
  isAsking = false
  if (remote === link && useLink.getState().state === 'lost') hostIsHere()
}

function remoteHost(send: typeof call): Host {
  const methods = (service: string) =>
    new Proxy(
      {},
      {
        get:
          (_, method: string) =>
          (...args: unknown[]) =>
            send(service, method, args),
      },
    )
  return new Proxy({} as Host, { get: (_, service: string) => methods(service) })
}

/** The services of the host, called as if they were here. */
export const host = remoteHost(call)

/**
 * The host for a dialog that records money or goods: whatever is sent again before an answer has come
 * is recorded once.
 */
export function useRecording(): Host {
  const [recording] = useState(() => {
    let key = crypto.randomUUID()
    return remoteHost(async (service, method, args) => {
      const answer = await call(service, method, args, key)
      key = crypto.randomUUID()
      return answer
    })
  })
  return recording
}
