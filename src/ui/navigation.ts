import { createBrowserRouter, matchPath, type RouteObject, useParams, useSearchParams } from 'react-router'

const pages = new Set<string>()

/** A page that isn't there yet is offered nowhere. */
export function hasPage(address: string): boolean {
  const [pathname = ''] = address.split('?')
  return pages.has(pathname) || [...pages].some(path => matchPath(path, pathname))
}

export function announcePages(paths: string[]): void {
  for (const path of paths) pages.add(path)
}

let router: ReturnType<typeof createBrowserRouter>

export function startRouter(tree: RouteObject[]) {
  router = createBrowserRouter(tree)
  return router
}

/** Where the page being shown is. */
export const presentPage = () => router.state.location

/** How many pages lie, still as they were, below the one being shown. */
export const pagesBelow = (location: { state?: unknown }) => (location.state as { below: number } | null)?.below ?? 0

/** Goes to a place that takes that of the present page, unless it lies below it: then it opens on top. */
export function go(path: string): void {
  const { pathname } = router.state.location
  if (path.startsWith(`${pathname}/`)) openPage(path)
  else router.navigate(path, { replace: true })
}

/** Opens a page on top of the present one, which is found again as it was. Asked for twice, it opens once. */
export function openPage(path: string): void {
  const { pathname, search } = router.state.location
  if (path === pathname + search) return
  router.navigate(path, { state: { below: pagesBelow(router.state.location) + 1 } })
}

let isGoingBack = false

/** Returns to the page below, or goes to `backRoute` when there is none. Asked for again on the way, it is one return. */
export async function goBack(backRoute: string): Promise<void> {
  if (isGoingBack) return
  isGoingBack = true
  await (pagesBelow(router.state.location) > 0 ? router.navigate(-1) : router.navigate(backRoute, { replace: true }))
  isGoingBack = false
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
