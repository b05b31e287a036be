import clsx from 'clsx'
import { ArrowLeft, Menu } from 'lucide-react'
import { type ReactNode, type TouchEvent, useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { CatalogueNotices } from '../../catalog/page/CatalogueNotices'
import { useNavPrefs } from '../../settings/page/appearance'
import { SyncStatusIndicator } from '../../sync/page/SyncStatusIndicator'
import { UpdateBanner } from '../../sync/page/UpdateBanner'
import { BrandMark } from '../../ui/BrandMark'
import { goBack, hasPage, pagesBelow } from '../../ui/navigation'
import { OvAmbientBackground } from '../../ui/OvAmbientBackground'
import { OvIconButton } from '../../ui/OvIconButton'
import type { OvPageScaffoldProps } from '../../ui/OvPageScaffold'
import { useIsWide } from '../../ui/useIsWide'
import { useMediaQuery } from '../../ui/useMediaQuery'
import { DockBar } from './DockBar'
import { MenuDrawer } from './MenuDrawer'
import { MenuRail } from './MenuRail'
import { menuEntryForLocation, useMenuCollapsed } from './menuModel'
import { PageHeaderBar } from './PageHeaderBar'
import { SideMenu } from './SideMenu'

/** The content keeps its place, and so its state, when what surrounds it changes. */
export function AppFrame(props: OvPageScaffoldProps) {
  const { title, children, actions, backRoute, showNavigation = true, showHeader = true } = props
  const location = useLocation()
  const { pathname, key } = location
  const isWide = useIsWide() && showNavigation
  const hasDock = useNavPrefs().menuType === 'dock' && isWide && showHeader
  const [drawerOpenAt, setDrawerOpenAt] = useState<string>()
  const openDrawer = () => setDrawerOpenAt(key)
  const leadsBack = backRoute !== undefined && (pagesBelow(location) > 0 || hasPage(backRoute))
  const back = leadsBack ? () => goBack(backRoute) : undefined

  return (
    <div
      className="relative flex h-full overflow-hidden bg-page pt-[env(safe-area-inset-top)] pr-[env(safe-area-inset-right)] pb-[env(safe-area-inset-bottom)] pl-[env(safe-area-inset-left)]"
      {...useEdgeSwipe(showNavigation && !isWide ? openDrawer : undefined)}
    >
      {isWide && <OvAmbientBackground />}
      {isWide && !hasDock && <SideNavigation location={pathname} />}
      <div className="relative flex min-w-0 flex-1 flex-col">
        {showHeader && (
          <>
            {isWide ? (
              <PageHeaderBar
                title={title}
                menuEntry={menuEntryForLocation(pathname)}
                actions={actions}
                backAction={back}
              />
            ) : (
              <TopBar
                title={title}
                actions={actions}
                backAction={back}
                openDrawer={showNavigation ? openDrawer : undefined}
              />
            )}
            <UpdateBanner />
            <CatalogueNotices />
          </>
        )}
        <Body hasDock={hasDock}>{children}</Body>
        {hasDock && <DockBar location={pathname} />}
      </div>
      {drawerOpenAt === key && <MenuDrawer location={pathname} onClose={() => setDrawerOpenAt(undefined)} />}
    </div>
  )
}

function SideNavigation({ location }: { location: string }) {
  const isNarrow = useMediaQuery('(width < 1000px)')
  const isCollapsed = useMenuCollapsed() ?? (isNarrow || location.startsWith('/pos'))
  return isCollapsed ? <MenuRail location={location} /> : <SideMenu location={location} />
}

interface TopBarProps {
  title: string
  actions?: ReactNode
  backAction?: () => void
  openDrawer?: () => void
}

/** The header where there is no room for more, or nowhere else to go. */
function TopBar({ title, actions, backAction, openDrawer }: TopBarProps) {
  return (
    <header className="flex h-14 shrink-0 items-center gap-2 bg-surface px-2">
      {backAction ? (
        <OvIconButton icon={ArrowLeft} label="Retour" action={backAction} />
      ) : (
        openDrawer && <OvIconButton icon={Menu} label="Menu" action={openDrawer} />
      )}
      {openDrawer && <BrandMark size={32} />}
      <h1 className="min-w-0 flex-1 truncate px-1 display-19">{title}</h1>
      <SyncStatusIndicator showLabel={!openDrawer} />
      {actions}
    </header>
  )
}

/** Takes the focus when the page opens and no field has it: the keyboard and the screen reader go on from here. */
function Body({ hasDock, children }: { hasDock: boolean; children: ReactNode }) {
  const body = useRef<HTMLElement>(null)
  useEffect(() => {
    if (document.activeElement === document.body) body.current?.focus({ preventScroll: true })
  }, [])
  return (
    <main
      ref={body}
      tabIndex={-1}
      className={clsx(
        'mb-[env(keyboard-inset-height,0px)] min-h-0 flex-1 overflow-y-auto outline-none',
        hasDock && 'pb-22.5',
      )}
    >
      {children}
    </main>
  )
}

const edge = 20

/** A finger drawn from the left edge into the page opens the drawer. */
function useEdgeSwipe(open: (() => void) | undefined) {
  const isFromEdge = useRef(false)
  return {
    onTouchStart: ({ touches }: TouchEvent) => {
      isFromEdge.current = (touches[0]?.clientX ?? edge) < edge
    },
    onTouchMove: ({ touches }: TouchEvent) => {
      if (!isFromEdge.current || (touches[0]?.clientX ?? 0) < 3 * edge) return
      isFromEdge.current = false
      open?.()
    },
  }
}
