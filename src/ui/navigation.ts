import { createBrowserRouter, matchPath, type RouteObject, useParams, useSearchParams } from 'react-router'
import { followLocation, type OpenPage, pagesBelow, shownPage, useOpenPages } from './openPages'

export interface Address {
  path: string
  /** A customer can't wait for a form to be finished: this page opens over it, and leaves it as it is. */
  opensOverForms?: boolean
}

const addresses = new Map<string, Address>()

/** A page that isn't there yet is offered nowhere. */
export function hasPage(address: string): boolean {
  const [pathname = ''] = address.split('?')
  return addresses.has(pathname) || [...addresses.keys()].some(path => matchPath(path, pathname))
}

export function announcePages(announced: Address[]): void {
  for (const address of announced) addresses.set(address.path, address)
}

let router: ReturnType<typeof createBrowserRouter>

export function startRouter(tree: RouteObject[]) {
  router = createBrowserRouter(tree)
  followLocation(router.state.location)
  router.subscribe(({ location }) => followLocation(location))
  return router
}

/** Where a page stands in the browser's history. */
const entryOf = ({ state }: { state?: unknown }) => (state as { entry?: number } | null)?.entry ?? 0

/**
 * Goes to a place that takes that of the present page, unless it lies below it: then it opens on top. A form that is
 * being filled in on a page below stays there.
 */
export function go(path: string): void {
  const { pathname } = router.state.location
  if (path.startsWith(`${pathname}/`)) return openPage(path)
  const shown = shownPage()
  const mayStay = (page: OpenPage) => page !== shown || addresses.get(path)?.opensOverForms
  const kept = useOpenPages.getState().findLast(page => page.form?.isChanged && mayStay(page))
  if (kept && kept === shown) openPage(path)
  else show(path, { below: kept ? pagesBelow(kept.location) + 1 : 0, replace: true })
}

/** Opens a page on top of the present one, which is found again as it was. Asked for twice, it opens once. */
export function openPage(path: string): void {
  const { pathname, search } = router.state.location
  if (path !== pathname + search) show(path, { below: pagesBelow(router.state.location) + 1, replace: false })
}

function show(path: string, { below, replace }: { below: number; replace: boolean }): void {
  const entry = entryOf(router.state.location) + (replace ? 0 : 1)
  router.navigate(path, { replace, state: { below, entry } })
}

/** Uncovers a page that lies below the present one. */
export const returnTo = ({ location }: OpenPage) => router.navigate(entryOf(location) - entryOf(router.state.location))

let isGoingBack = false

/** Returns to the page below, or goes to `backRoute` when there is none. Asked for again on the way, it is one return. */
export async function goBack(backRoute: string): Promise<void> {
  if (isGoingBack) return
  isGoingBack = true
  const below = useOpenPages.getState().at(-2)
  if (below) await returnTo(below)
  // After a reload nobody knows it any more, but the browser does.
  else if (pagesBelow(router.state.location) > 0) await router.navigate(-1)
  else await router.navigate(backRoute, { replace: true })
  isGoingBack = false
}

/**
 * For whoever goes somewhere after waiting: the page on which the work was begun leads on, no other. While it is
 * covered it waits, and once it has gone there is nowhere to lead from.
 *
 *     const leadOn = fromHere()
 *     const id = await recording.quotes.save(draft)
 *     leadOn(() => go(`/quotes/${id}`))
 */
export function fromHere(): (lead: () => void) => void {
  const page = shownPage() as OpenPage
  return lead => {
    // What it held is recorded by now.
    page.form = undefined
    if (page === shownPage()) return lead()
    page.leadOn = lead
    useOpenPages.setState(pages => [...pages], true)
  }
}

/** The `:id` of the page's address; none on a page without one. */
export function useRouteId(): number | undefined {
  const { id } = useParams()
  return id === undefined ? undefined : Number(id)
}

/** Has the address name an id after its "?", for a reload. The page stays as it is. */
export const nameInAddress = (name: string, id: number) => history.replaceState(history.state, '', `?${name}=${id}`)

/** The id that the page's address names after its "?"; none when it names none. */
export function useIdParameter(name: string): number | undefined {
  const text = useSearchParams()[0].get(name) ?? ''
  return /^\d+$/.test(text) ? Number(text) : undefined
}
