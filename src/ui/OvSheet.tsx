import { Drawer } from '@base-ui/react'
import { type ReactNode, useRef } from 'react'
import { initialFocus, useModal } from './useModal'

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
  const popup = useRef<HTMLDivElement>(null)
  const onOpenChange = useModal(onClose)
  return (
    <Drawer.Root open onOpenChange={onOpenChange}>
      <Drawer.Portal>
        <Drawer.Backdrop className="fixed inset-0 bg-barrier transition-opacity duration-100 starting:opacity-0" />
        <Drawer.Viewport className="fixed inset-0 flex items-end justify-center pt-6 pb-[env(keyboard-inset-height,0px)] transition-[padding] duration-100">
          <Drawer.Popup
            ref={popup}
            initialFocus={initialFocus(popup)}
            finalFocus={false}
            className="flex max-h-full w-full max-w-160 [transform:translateY(var(--drawer-swipe-movement-y))] flex-col rounded-t-dialog bg-surface pb-[env(safe-area-inset-bottom,0px)] shadow-dialog outline-none transition-transform duration-200 data-swiping:duration-0 starting:[transform:translateY(100%)]"
            {...rest}
          >
            <div className="mx-auto mt-3 h-1 w-8 shrink-0 rounded-full bg-control" />
            <div className="flex shrink-0 items-center gap-3 px-6 pt-3">
              {icon}
              <Drawer.Title className="min-w-0 flex-1 display-20">{title}</Drawer.Title>
              {trailing}
            </div>
            <div className="min-h-0 overflow-y-auto overscroll-contain px-6 pt-4 pb-6">{children}</div>
          </Drawer.Popup>
        </Drawer.Viewport>
      </Drawer.Portal>
    </Drawer.Root>
  )
}
