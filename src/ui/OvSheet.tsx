import { type ReactNode, type TouchEvent, useId, useRef } from 'react'
import { Modal } from './Modal'

interface OvSheetProps {
  title: string
  /** Stands before the title: usually an `OvIconBadge`. */
  icon?: ReactNode
  /** An `OvButton` at the right of the title. */
  trailing?: ReactNode
  children: ReactNode
  onClose: () => void
  'data-testid'?: string
}

/** A panel at the bottom of the window for a choice on the way. It is open as long as it is mounted. */
export function OvSheet({ title, icon, trailing, children, onClose, ...rest }: OvSheetProps) {
  const titleId = useId()
  return (
    <Modal
      titleId={titleId}
      onClose={onClose}
      place="flex items-end justify-center pt-6 pb-[env(keyboard-inset-height,0px)]"
      className="flex max-h-full w-full max-w-160 flex-col rounded-t-dialog bg-surface pb-[env(safe-area-inset-bottom,0px)] shadow-dialog transition-[translate] duration-200 starting:translate-y-full"
      {...useSwipeDown(onClose)}
      {...rest}
    >
      <div className="mx-auto mt-3 h-1 w-8 shrink-0 rounded-full bg-control" />
      <div className="flex shrink-0 items-center gap-3 px-6 pt-3">
        {icon}
        <h2 id={titleId} className="min-w-0 flex-1 display-20">
          {title}
        </h2>
        {trailing}
      </div>
      <div className="min-h-0 overflow-y-auto overscroll-contain px-6 pt-4 pb-6">{children}</div>
    </Modal>
  )
}

/** How far a finger draws the sheet down before it closes. */
const closingDistance = 80

/** The sheet follows the finger, unless there is content to scroll back to. */
function useSwipeDown(close: () => void) {
  const swipe = useRef({ start: 0, distance: 0 }).current

  function follow(sheet: HTMLElement, distance: number) {
    swipe.distance = Math.max(0, distance)
    sheet.style.translate = distance > 0 ? `0 ${distance}px` : ''
    sheet.style.transitionDuration = distance > 0 ? '0s' : ''
  }
  function end({ currentTarget }: TouchEvent<HTMLElement>) {
    const closes = swipe.distance > closingDistance
    follow(currentTarget, 0)
    if (closes) close()
  }
  return {
    onTouchStart: ({ touches, target, currentTarget }: TouchEvent<HTMLElement>) => {
      swipe.start = isScrolled(target as Element, currentTarget) ? Number.POSITIVE_INFINITY : (touches[0]?.clientY ?? 0)
    },
    onTouchMove: ({ touches, currentTarget }: TouchEvent<HTMLElement>) =>
      follow(currentTarget, (touches[0]?.clientY ?? 0) - swipe.start),
    onTouchEnd: end,
    onTouchCancel: end,
  }
}

function isScrolled(element: Element | null, sheet: Element): boolean {
  return element !== null && element !== sheet && (element.scrollTop > 0 || isScrolled(element.parentElement, sheet))
}
