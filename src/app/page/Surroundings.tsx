import clsx from 'clsx'
import { type ReactNode, useLayoutEffect } from 'react'
import { useLocation } from 'react-router'
import { create } from 'zustand'
import { useNavPrefs } from '../../settings/page/appearance'
import { OvAmbientBackground } from '../../ui/OvAmbientBackground'
import { useIsWide } from '../../ui/useIsWide'
import { useMediaQuery } from '../../ui/useMediaQuery'
import { DockBar } from './DockBar'
import { MenuRail } from './MenuRail'
import { useMenuCollapsed } from './menuModel'
import { SideMenu } from './SideMenu'

type Navigation = 'none' | 'side' | 'dock'

/** A page that draws no frame fills the window. */
const withoutFrame = { hasFrame: false, navigation: 'none' } as const

const useShown = create<{ hasFrame: boolean; navigation: Navigation }>(() => withoutFrame)

/** For the frame of a page: has the menu shown that the window and the user's choice call for, and tells which. */
export function useNavigation({ showNavigation = true, showHeader = true }): Navigation {
  const hasRoom = useIsWide() && showNavigation
  const isDock = useNavPrefs().menuType === 'dock' && showHeader
  const navigation = hasRoom ? (isDock ? 'dock' : 'side') : 'none'
  useLayoutEffect(() => {
    useShown.setState({ hasFrame: true, navigation })
    return () => useShown.setState(withoutFrame)
  }, [navigation])
  return navigation
}

/** The menu around the pages: it stays as it is from one to the next. */
export function Surroundings({ children }: { children: ReactNode }) {
  const { pathname } = useLocation()
  const { hasFrame, navigation } = useShown()
  return (
    <div
      className={clsx(
        'relative flex h-full',
        hasFrame &&
          'overflow-hidden bg-page pt-[env(safe-area-inset-top)] pr-[env(safe-area-inset-right)] pb-[env(safe-area-inset-bottom)] pl-[env(safe-area-inset-left)]',
      )}
    >
      {navigation !== 'none' && <OvAmbientBackground />}
      {navigation === 'side' && <SideNavigation location={pathname} />}
      <div className="relative flex h-full min-w-0 flex-1 flex-col">{children}</div>
      {navigation === 'dock' && <DockBar location={pathname} />}
    </div>
  )
}

function SideNavigation({ location }: { location: string }) {
  const isNarrow = useMediaQuery('(width < 1000px)')
  const isCollapsed = useMenuCollapsed(location) ?? (isNarrow || location === '/pos')
  return isCollapsed ? <MenuRail location={location} /> : <SideMenu location={location} />
}
