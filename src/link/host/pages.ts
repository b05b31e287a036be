import { AsyncLocalStorage } from 'node:async_hooks'

/** One page of a browser, known by the id that it keeps across reloads. */
export interface Page {
  id: string
  userId?: number
  /** What it shows is that of a shop that is no longer open here. */
  isOutdated?: boolean
  /** Each ends one of those that are open. */
  links?: Set<() => void>
}

interface Call {
  page: Page
  /** That of what is being recorded: a cart, a form. */
  key?: string
}

const pages = new Map<string, Page>()
const calls = new AsyncLocalStorage<Call>()

export function pageWithId(id: string): Page {
  const known = pages.get(id)
  if (known) return known
  const page = { id }
  pages.set(id, page)
  return page
}

const secondsUntilClosed = 30

/**
 * For the time of a link. A reload opens the next one at once; without one the page is taken for closed, and whoever
 * opens it again has to sign in.
 */
export function keepPage(page: Page, hangUp: () => void): () => void {
  page.links ??= new Set()
  const { links } = page
  links.add(hangUp)
  return () => {
    links.delete(hangUp)
    let seconds = 0
    // Each second that the machine was awake: one that sleeps cuts the links too.
    const watch = setInterval(() => {
      if (links.size === 0 && ++seconds < secondsUntilClosed) return
      clearInterval(watch)
      if (links.size === 0 && pages.get(page.id) === page) pages.delete(page.id)
    }, 1000)
    watch.unref()
  }
}

/**
 * Another shop's data are in use from now on: every page has to be loaded again. Answers what hangs up on those that
 * haven't been by then.
 */
export function outdatePages(): () => void {
  const outdated = [...pages.values()]
  for (const page of outdated) page.isOutdated = true
  pages.clear()
  return () => outdated.forEach(hangUpOn)
}

/** On any page. */
export const signedInUsers = () => [...pages.values()].flatMap(({ userId }) => userId ?? [])

/** Signs the user out on every page. */
export function signOutEverywhere(userId: number): void {
  for (const page of pages.values()) if (page.userId === userId) page.userId = undefined
}

/**
 * Has whoever uses this account on another page sign in again. Those pages take the host for one that has started anew,
 * and keep what was being entered.
 */
export function askAgainElsewhere(userId: number): void {
  const here = callingPage()
  for (const page of pages.values()) {
    if (page.userId !== userId || page === here) continue
    page.userId = undefined
    hangUpOn(page)
  }
}

/** It comes back by itself. */
function hangUpOn({ links = new Set() }: Page): void {
  for (const hangUp of links) hangUp()
}

export const runForPage = <T>(page: Page, work: () => T, key?: string): T => calls.run({ page, key }, work)

/** Work that no page has asked for, such as that of a timer, is done in somebody's name all the same. */
export const runForUser = <T>(userId: number, work: () => T): T => runForPage({ id: 'host', userId }, work)

/** The page whose call is being answered. */
export function callingPage(): Page {
  const page = calls.getStore()?.page
  if (!page) throw new Error('No page is calling')
  return page
}

export const recordingKey = (): string | undefined => calls.getStore()?.key
