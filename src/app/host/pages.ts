import { AsyncLocalStorage } from 'node:async_hooks'

/** One page of a browser, known by the id that it keeps across reloads. */
export interface Page {
  id: string
  userId?: number
}

const pages = new Map<string, Page>()
const calls = new AsyncLocalStorage<Page>()

export function pageWithId(id: string): Page {
  const known = pages.get(id)
  if (known) return known
  const page = { id }
  pages.set(id, page)
  return page
}

/** Signs the user out on every page. */
export function signOutEverywhere(userId: number): void {
  for (const page of pages.values()) if (page.userId === userId) page.userId = undefined
}

export const runForPage = <T>(page: Page, work: () => T): T => calls.run(page, work)

/** The page whose call is being answered. */
export function callingPage(): Page {
  const page = calls.getStore()
  if (!page) throw new Error('No page is calling')
  return page
}
