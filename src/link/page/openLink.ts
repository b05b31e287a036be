import { onlineManager } from '@tanstack/react-query'
import { type BirpcReturn, createBirpc } from 'birpc'
import { create } from 'zustand'
import { forgetUnsavedChanges } from '../../ui/useUnsavedChanges'
import { dataReplaced } from '../dataReplaced'
import { decode, encode, type HostSide, type PageSide } from '../protocol'
import { pageId } from './pageId'
import { changed, queries } from './queries'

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
    link = createBirpc<HostSide, PageSide>(
      { changed },
      {
        post: message => socket.send(message),
        on: receive => socket.addEventListener('message', event => receive(event.data)),
        serialize: encode,
        deserialize: data => decode(new Uint8Array(data)),
        timeout: -1,
      },
    )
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

/** Sends one call over the link, once it is open. */
export async function sendCall(...sent: Parameters<HostSide['call']>): Promise<unknown> {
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
