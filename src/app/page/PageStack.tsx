import { Activity, type ReactNode, useRef } from 'react'
import { useLocation, useOutlet } from 'react-router'
import { pagesBelow } from '../../ui/navigation'
import { OverlayHost } from '../../ui/OverlayHost'
import { useQuestionBeforeLeaving } from '../../ui/useUnsavedChanges'
import { Surroundings } from './Surroundings'

/** The page being shown and, hidden, those it was opened from: on return, a list has kept its search and its place. */
export function PageStack() {
  useQuestionBeforeLeaving()
  const location = useLocation()
  const page = useOutlet()
  const pages = useRef<{ key: string; page: ReactNode }[]>([]).current
  const top = pagesBelow(location)
  pages[top] = { key: `${top} ${location.pathname}`, page }
  pages.length = top + 1
  return (
    <>
      <Surroundings>
        {pages.map(({ key, page }, index) => (
          <Activity key={key} mode={index === top ? 'visible' : 'hidden'}>
            {page}
          </Activity>
        ))}
      </Surroundings>
      <OverlayHost page={location.key} />
    </>
  )
}
