import clsx from 'clsx'
import { type ReactNode, useId } from 'react'
import { Modal } from './Modal'

interface OvDialogProps {
  title: ReactNode
  /** Stands above the title and centres it: usually an `OvIconBadge`. */
  icon?: ReactNode
  children?: ReactNode
  /** The `OvButton`s, the confirming one last. */
  actions?: ReactNode
  /** Width of the content; without it the content decides. */
  width?: number
  /** Asked for by Escape, the back gesture and a press outside. Without it, the dialog stays until its owner takes it away. */
  onClose?: () => void
  /** A press outside does not close: for forms, where it would lose what was typed. */
  persistent?: boolean
  'data-testid'?: string
}

/** Padding and border left and right of the content. */
const sides = 50

/** The frame of every dialog. It is open as long as it is mounted; what does not fit scrolls. */
export function OvDialog({ title, icon, children, actions, width, onClose, persistent, ...rest }: OvDialogProps) {
  const titleId = useId()
  return (
    <Modal
      titleId={titleId}
      onClose={onClose}
      persistent={persistent}
      place="grid grid-cols-1 place-items-center px-10 pt-6 pb-[calc(24px+env(keyboard-inset-height,0px))] short:px-6 short:pt-1.5 short:pb-[calc(6px+env(keyboard-inset-height,0px))]"
      className="flex max-h-full max-w-full min-w-70 flex-col overflow-hidden rounded-dialog border border-card bg-surface shadow-dialog transition-opacity duration-100 starting:opacity-0 short:w-140! short:overflow-y-auto"
      style={{ width: width && width + sides, maxWidth: width ? '100%' : 'min(100%, 560px)' }}
      {...rest}
    >
      <div className={clsx('shrink-0 px-6 pt-6 short:pt-4', icon && 'flex flex-col items-center text-center')}>
        {icon && <div className="mb-4 short:mb-2.5">{icon}</div>}
        <h2 id={titleId} className="display-20 wrap-anywhere">
          {title}
        </h2>
      </div>
      <div
        className={clsx(
          'min-h-0 scroll-py-3 overflow-y-auto px-6 pt-4 text-secondary short:shrink-0 short:overflow-visible short:pt-2.5 short:pb-3',
          // What goes on fades below the title and above the buttons.
          'mask-t-from-[calc(100%-10px)] short:mask-none',
          actions ? 'mask-b-from-[calc(100%-16px)] pb-4' : 'pb-6',
        )}
      >
        {children}
      </div>
      {actions && (
        <div className="flex shrink-0 flex-wrap justify-end gap-x-2 gap-y-1 px-6 pt-2 pb-6 short:pt-0 short:pb-3.5">
          {actions}
        </div>
      )}
    </Modal>
  )
}
