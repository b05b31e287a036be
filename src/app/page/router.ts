import { type ComponentType, createElement } from 'react'
import { generatePath, type MiddlewareFunction, type RouteObject, replace } from 'react-router'
import { useAuth } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { go, startRouter, useRouteId } from '../../ui/navigation'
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
}

function page({ path, name, screen }: Route): RouteObject {
  let Screen: ComponentType
  return {
    id: name,
    path,
    caseSensitive: true,
    async loader() {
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

/** Whoever signs in or out, or opens or closes the till, starts again; the guard sends them on. */
useAuth.subscribe((auth, before) => {
  const isSame = auth.user?.id === before.user?.id && auth.openSession?.id === before.openSession?.id
  // After whatever the screen itself does next.
  if (before.isKnown && !isSame) queueMicrotask(() => go('/login'))
})

/** The sign-in page at once, the other screens while there is nothing else to do. */
export async function loadAhead(): Promise<void> {
  for (const { screen } of routes) {
    await screen().catch(() => undefined)
    await new Promise(resolve => requestIdleCallback(resolve))
  }
}
