import { onlineManager, type Query, QueryClient } from '@tanstack/react-query'
import { type BirpcReturn, createBirpc } from 'birpc'
import { useState } from 'react'
import { create } from 'zustand'
import type { Services } from '../../app/host/services'
import { forgetUnsavedChanges } from '../../ui/useUnsavedChanges'
import { dataReplaced } from '../dataReplaced'
import { type Change, decode, encode, type HostSide, type PageSide } from '../protocol'
import { signedOut } from '../signedOut'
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

/** `lost` is only said of a host that had answered before, `outdated` of a page that was opened on other data. */
export const useLink = create<{ state: 'opening' | 'open' | 'lost' | 'outdated' }>(() => ({ state: 'opening' }))

/** Whenever the host is here again after it was away. */
export const onReturn = (listener: () => void) =>
  useLink.subscribe(({ state }, before) => {
    if (state === 'open' && before.state === 'lost') listener()
  })

/** Once the host is here again. */
export function linkIsOpen(): Promise<void> {
  return new Promise(resolve => {
    const stop = useLink.subscribe(({ state }) => state === 'open' && done())
    const done = () => {
      stop()
      resolve()
    }
    if (useLink.getState().state === 'open') done()
  })
}

// The host is on this machine: a network that goes away says nothing of it, and no query may wait for it to come back.
onlineManager.setEventListener(() => undefined)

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

declare module '@tanstack/react-query' {
  interface Register {
    /**
     * First every topic that the query shows: it is read again when one of them changes. None for a copy that is
     * patched row by row.
     */
    queryKey: readonly [topics: readonly Topic[], ...rest: unknown[]]
  }
}

/** Every query that shows something of these topics. */
export async function readAgain(...topics: Topic[]): Promise<void> {
  const showsThem = ({ queryKey }: Query) => topics.some(topic => queryKey[0].includes(topic))
  // What is being read for the first time isn't started anew, and may have been read before the change.
  const firstRead = queries
    .getQueryCache()
    .findAll({ fetchStatus: 'fetching', predicate: query => showsThem(query) && query.state.status === 'pending' })
  await queries.invalidateQueries({ predicate: showsThem })
  if (firstRead.length > 0) await queries.invalidateQueries({ predicate: query => firstRead.includes(query) })
}

const changeListeners = new Set<(...change: Change) => void>()

/** For what is patched row by row instead of read again. */
export function onChanged(listener: (...change: Change) => void): () => void {
  changeListeners.add(listener)
  return () => changeListeners.delete(listener)
}

const pageSide: PageSide = {
  changed(changes) {
    readAgain(...changes.map(([topic]) => topic))
    for (const change of changes) for (const tell of changeListeners) tell(...change)
  },
}

type Link = BirpcReturn<HostSide, PageSide>

/** The host itself, while the link is open: a call made while a page is being drawn then leaves before it is. */
let remote: Link | Promise<Link>
let announce: (link: Link) => void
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
  let link: Link | undefined

  socket.onopen = () => {
    link = createBirpc<HostSide, PageSide>(pageSide, {
      post: message => socket.send(message),
      on: receive => socket.addEventListener('message', event => receive(event.data)),
      serialize: encode,
      deserialize: data => decode(new Uint8Array(data)),
      timeout: -1,
    })
    announce(link)
    remote = link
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

/** A host that has started anew gives its cookie with the page, which may be a newer one than this, or of other data. */
async function openLinkAgain(): Promise<void> {
  const html = await fetch('/').then(
    answer => answer.text(),
    () => undefined,
  )
  const script = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.getAttribute('src')
  const { shop } = document.documentElement.dataset
  const isAsBefore = (html: string) => html.includes(`src="${script}"`) && html.includes(`data-shop="${shop}"`)
  if (html && !isAsBefore(html)) loadNewPage()
  else openLink()
}

function loadNewPage(): void {
  // Whoever was signed in has to sign in again, and forms don't outlive that.
  forgetUnsavedChanges()
  location.reload()
}

const linkLost = () =>
  Object.assign(new Error('La caisse ne répond pas : réessayez dans un instant.'), {
    name: 'LinkLost',
  })

let signInAgain = async () => false

/** Who asks for the PIN when the host has forgotten who is signed in here. True: what was called meanwhile goes on. */
export const onForgotten = (ask: typeof signInAgain) => {
  signInAgain = ask
}

async function call(...sent: Parameters<HostSide['call']>): Promise<unknown> {
  try {
    return await callNow(...sent)
  } catch (error) {
    if ((error as Error).message !== signedOut || !(await signInAgain())) throw error
    return call(...sent)
  }
}

async function callNow(...sent: Parameters<HostSide['call']>): Promise<unknown> {
  if (useLink.getState().state === 'lost') throw linkLost()
  const link = remote instanceof Promise ? await remote : remote
  const waiting = setTimeout(askWhetherAlive, 3000)
  const answer = link.call(...sent).finally(() => clearTimeout(waiting))
  answer.then(
    () => {
      hasAnswered = true
    },
    error => {
      if (error.message === dataReplaced) useLink.setState({ state: 'outdated' })
    },
  )
  return answer
}

/** Before its first answer the host opens the shop's data, which takes its time after an update. */
let hasAnswered = false
let isAsking = false

/** Long work lets the host answer something else meanwhile. One that answers nothing is away, until it does. */
async function askWhetherAlive(): Promise<void> {
  if (isAsking || !hasAnswered) return
  isAsking = true
  const link = remote
  const away = setTimeout(hostIsAway, 2000)
  await fetch('/icon.svg', { method: 'HEAD', cache: 'no-store' }).catch(() => undefined)
  clearTimeout(away)
  isAsking = false
  if (remote === link && useLink.getState().state === 'lost') hostIsHere()
}

type Send = (service: string, method: string, args: unknown[]) => Promise<unknown>

function remoteHost(send: Send): Host {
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

/** The calls that answer at once: those that wait for something can't be recorded with their answer. */
type Recorded<Service> = {
  // biome-ignore lint/suspicious/noExplicitAny: with any arguments
  [Name in keyof Service as Service[Name] extends (...args: any[]) => Promise<unknown> ? never : Name]: Service[Name]
}

/** The host for what records money or goods: sent again with the same key, a call is carried out once. */
export type Recording = { [Name in keyof Services]: Remote<Recorded<Services[Name]>> } & {
  /** To be named when a manager is asked for this. */
  readonly key: string
}

/** Records what belongs to this key, such as a cart: it stays the same across a reload. */
export function recordUnder(key: string): Recording {
  return recording(
    () => key,
    (service, method, args) => call(service, method, args, { key }),
  )
}

/** Records one thing after the other: each answer ends its key. */
export function startRecording(): Recording {
  let key = crypto.randomUUID()
  /** Under this key; its answer may have been lost. */
  let firstSent: unknown[] | undefined
  return recording(
    () => key,
    async (...sent) => {
      firstSent ??= sent
      const isChanged = firstSent !== sent && String(encode(firstSent)) !== String(encode(sent))
      const answer = await call(...sent, { key, isChanged })
      key = crypto.randomUUID()
      firstSent = undefined
      return answer
    },
  )
}

/** For a form: whatever is sent again before an answer has come is recorded once. */
export function useRecording(): Recording {
  return useState(startRecording)[0]
}

function recording(key: () => string, send: Send): Recording {
  const services = remoteHost(send)
  return new Proxy({} as Recording, {
    get: (_, name: keyof Recording) => (name === 'key' ? key() : services[name]),
  })
}
