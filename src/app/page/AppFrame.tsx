import clsx from 'clsx'
import { ArrowLeft, Menu } from 'lucide-react'
import { type ReactNode, type TouchEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { CatalogueNotices } from '../../catalog/page/CatalogueNotices'
import { SyncStatusIndicator } from '../../sync/page/SyncStatusIndicator'
import { UpdateBanner } from '../../sync/page/UpdateBanner'
import { BrandMark } from '../../ui/BrandMark'
import { goBack, hasPage } from '../../ui/navigation'
import { OvIconButton } from '../../ui/OvIconButton'
import type { OvPageScaffoldProps } from '../../ui/OvPageScaffold'
import { pagesBelow, shownPage } from '../../ui/openPages'
import { MenuDrawer } from './MenuDrawer'
import { menuEntryForLocation } from './menuModel'
import { PageHeaderBar } from './PageHeaderBar'
import { useNavigation } from './Surroundings'

/** The content keeps its place, and so its state, when what surrounds it changes. */
export function AppFrame(props: OvPageScaffoldProps) {
  const { title, children, actions, backRoute, showNavigation = true, showHeader = true } = props
  const location = useLocation()
  const { pathname, key } = location
  const navigation = useNavigation(props)
  const hasDrawer = showNavigation && navigation === 'none'
  const [drawerOpenAt, setDrawerOpenAt] = useState<string>()
  const openDrawer = () => setDrawerOpenAt(key)
  const leadsBack = backRoute !== undefined && (pagesBelow(location) > 0 || hasPage(backRoute))
  const back = leadsBack ? () => goBack(backRoute) : undefined
  useLayoutEffect(() => {
    const page = shownPage()
    if (page) page.title = title
  }, [title])

  return (
    <div className="flex h-full flex-col" {...useEdgeSwipe(hasDrawer ? openDrawer : undefined)}>
      {showHeader && (
        <>
          {navigation === 'none' ? (
            <TopBar title={title} actions={actions} backAction={back} openDrawer={hasDrawer ? openDrawer : undefined} />
          ) : (
            <PageHeaderBar
              title={title}
              menuEntry={menuEntryForLocation(pathname)}
              actions={actions}
              backAction={back}
            />
          )}
          <UpdateBanner />
          <CatalogueNotices />
        </>
      )}
      <Body hasDock={navigation === 'dock'}>{children}</Body>
      {drawerOpenAt === key && <MenuDrawer location={pathname} onClose={() => setDrawerOpenAt(undefined)} />}
    </div>
  )
}

interface TopBarProps {
  title: string
  actions?: ReactNode
  backAction?: () => void
  openDrawer?: () => void
}

/** The header where there is no room for more, or nowhere else to go. Beside a title, actions may take a row of their own. */
function TopBar({ title, actions, backAction, openDrawer }: TopBarProps) {
  return (
    <header className="flex min-h-14 shrink-0 flex-wrap items-center gap-x-2 bg-surface px-2">
      {backAction ? (
        <OvIconButton icon={ArrowLeft} label="Retour" action={backAction} />
      ) : (
        openDrawer && <OvIconButton icon={Menu} label="Menu" action={openDrawer} />
      )}
      {openDrawer && <BrandMark size={32} />}
      <h1
        className="line-clamp-2 min-w-0 grow px-1 display-19"
        style={{ flexBasis: `${Math.min(title.length, 12)}ch` }}
      >
        {title}
      </h1>
      <SyncStatusIndicator showLabel={!openDrawer} />
      {actions && <div className="ml-auto flex items-center gap-2 py-1">{actions}</div>}
    </header>
  )
}

/**
 * Takes the focus when the page opens and none of its fields has it: the keyboard and the screen reader go on from here.
 * Who returns to the page goes on where they left it.
 */
function Body({ hasDock, children }: { hasDock: boolean; children: ReactNode }) {
  const body = useRef<HTMLElement>(null)
  const leftAt = useRef<HTMLElement>(null)
  useLayoutEffect(
    () => () => {
      // No field: it would open the tablet's keyboard.
      leftAt.current = document.querySelector('main button:focus')
    },
    [],
  )
  useEffect(() => {
    const focused = document.activeElement
    // What led here may lie on the page below, hidden by now.
    if (focused?.checkVisibility() && !focused.matches('body, nav *')) return
    const place = leftAt.current?.isConnected ? leftAt.current : body.current
    place?.focus({ preventScroll: true })
  }, [])
  return (
    <main
      ref={body}
      tabIndex={-1}
      className={clsx(
        'min-h-0 flex-1 scroll-py-3 overflow-y-auto outline-none',
        hasDock ? 'mb-[max(90px,env(keyboard-inset-height,0px))]' : 'mb-[env(keyboard-inset-height,0px)]',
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
