import { type ComponentType, createElement } from 'react'
import { generatePath, type MiddlewareFunction, matchPath, type RouteObject, replace } from 'react-router'
import { useAuth } from '../../auth/page/useAuth'
import { startPage } from '../../auth/startPage'
import { host } from '../../link/page/host'
import { queries } from '../../link/page/queries'
import { restaurantSettings } from '../../restaurant/page/useRestaurantSettings'
import { go, startRouter, useRouteId } from '../../ui/navigation'
import { forgetUnsavedChanges } from '../../ui/useUnsavedChanges'
import { routeRedirect } from '../routeRedirect'
import { pageOrHome } from './menuModel'
import { NotFoundPage } from './NotFoundPage'
import { OpeningFault } from './OpeningFault'
import { OpeningNotice } from './OpeningNotice'
import { PageStack } from './PageStack'
import { type Route, routes } from './routes'
import { ScreenFault } from './ScreenFault'

const signInKnown = new Promise<void>(resolve => {
  const stop = useAuth.subscribe(({ isKnown }) => {
    if (!isKnown) return
    stop()
    resolve()
  })
})
const opened = Promise.all([host.opening.open(), signInKnown])

/** Runs before every page, the first one included. */
const guard: MiddlewareFunction = async ({ pattern, params }) => {
  await opened
  const target = routeRedirect(generatePath(pattern, params), useAuth.getState())
  if (target) throw replace(pageOrHome(target))
  // The menu has all its entries from the first picture on.
  if (useAuth.getState().user) await queries.ensureQueryData(restaurantSettings).catch(() => undefined)
}

function page({ path, name, screen }: Route): RouteObject {
  let Screen: ComponentType
  return {
    id: name,
    path,
    caseSensitive: true,
    async loader() {
      if (Screen) return null
      const exported = Object.entries(await screen())
      Screen = exported.find(([name]) => name.endsWith('Screen'))?.[1] as ComponentType
      return null
    },
    Component: () => createElement(AddressedScreen, { screen: Screen }),
    ErrorBoundary: ScreenFault,
  }
}

/** With a word in place of its id, an address has no page. */
const AddressedScreen = ({ screen }: { screen: ComponentType }) =>
  createElement(Number.isNaN(useRouteId()) ? NotFoundPage : screen)

export const router = startRouter([
  {
    middleware: [guard],
    Component: PageStack,
    ErrorBoundary: OpeningFault,
    HydrateFallback: OpeningNotice,
    children: [
      { path: '/', loader: () => replace('/login'), element: null },
      ...routes.map(page),
      { path: '/*', Component: NotFoundPage },
    ],
  },
])

/** What is done elsewhere goes on, and the report of a closed till stays until it has been read. */
const sessionPages = ['/pos', '/cash-register/open']

/** Whoever signs in or out starts again, and so does selling when the till session changes: the guard sends them on. */
useAuth.subscribe((auth, before) => {
  const isSameUser = auth.user?.id === before.user?.id
  const isSameSession = auth.openSession?.id === before.openSession?.id
  const startsAgain = !isSameUser || (!isSameSession && sessionPages.includes(router.state.location.pathname))
  if (!before.isKnown || !startsAgain) return
  // What somebody was entering goes with them.
  if (!isSameUser) forgetUnsavedChanges()
  // After whatever the screen itself does next.
  queueMicrotask(() => go(auth.user ? startPage(auth) : '/login'))
})

/** The screen of this address at once, or the sign-in page; the others while there is nothing else to do. */
export async function loadAhead(): Promise<void> {
  const isHere = ({ path }: Route) => Number(matchPath(path, location.pathname) !== null)
  for (const { screen } of routes.toSorted((a, b) => isHere(b) - isHere(a))) {
    await screen().catch(() => undefined)
    await new Promise(resolve => requestIdleCallback(resolve))
  }
  // Somebody may want to leave while the host is away.
  await import('./leaveCart').catch(() => undefined)
}
