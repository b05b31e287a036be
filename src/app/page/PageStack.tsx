import { Activity, type ReactNode, useRef } from 'react'
import { type Location, Route, Routes, useLocation, useOutlet } from 'react-router'
import { OverlayHost } from '../../ui/OverlayHost'
import { pagesBelow } from '../../ui/openPages'
import { useQuestionBeforeLeaving } from '../../ui/useUnsavedChanges'
import { CoveredFormNotice } from './CoveredFormNotice'
import { Surroundings } from './Surroundings'

/**
 * The page being shown and, hidden, those it was opened from: on return, a list has kept its search and its place. Each
 * keeps its own address, which may name its tab.
 */
export function PageStack() {
  useQuestionBeforeLeaving()
  const location = useLocation()
  const page = useOutlet()
  const pages = useRef<{ key: string; location: Location; page: ReactNode }[]>([]).current
  const top = pagesBelow(location)
  pages[top] = { key: `${top} ${location.pathname}`, location, page }
  pages.length = top + 1
  return (
    <>
      <Surroundings>
        <CoveredFormNotice />
        <div className="min-h-0 flex-1">
          {pages.map(({ key, location, page }, index) => (
            <Activity key={key} mode={index === top ? 'visible' : 'hidden'}>
              <Routes location={location}>
                <Route path="*" element={page} />
              </Routes>
            </Activity>
          ))}
        </div>
      </Surroundings>
      <OverlayHost page={location.key} />
    </>
  )
}
