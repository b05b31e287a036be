import clsx from 'clsx'
import { type ComponentProps, type MouseEvent, type RefObject, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useModal } from './useModal'

interface ModalProps extends ComponentProps<'div'> {
  ref?: RefObject<HTMLDivElement | null>
  /** Of the element that names it. */
  titleId: string
  /** Layout of the layer that it stands in. */
  place: string
  /** Asked for by Escape, the back gesture and a press outside. */
  onClose?: () => void
  /** A press outside does not close. */
  persistent?: boolean
}

/** What lies over the page until it is done with: the layer that covers it, and the keyboard kept within. */
export function Modal({ ref, titleId, place, onClose, persistent, className, children, ...rest }: ModalProps) {
  const layer = useRef<HTMLDivElement>(null)
  const isPressed = useRef(false)
  useModal(layer, onClose)

  /** Begun outside as well: a text may be marked beyond the edge. */
  function press({ type, target, currentTarget }: MouseEvent) {
    const isOutside = target === currentTarget
    if (type === 'click' && isOutside && isPressed.current && !persistent) onClose?.()
    isPressed.current = type === 'mousedown' && isOutside
  }
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes too
    // biome-ignore lint/a11y/noStaticElementInteractions: it is what lies around the dialog
    <div
      ref={layer}
      className={clsx('fixed inset-0 bg-barrier transition-colors duration-100 starting:bg-transparent', place)}
      onMouseDown={press}
      onClick={press}
    >
      <TabEdge layer={layer} to="last" />
      <div
        ref={ref}
        role="dialog"
        aria-modal
        aria-labelledby={titleId}
        tabIndex={-1}
        className={clsx('outline-none', className)}
        {...rest}
      >
        {children}
      </div>
      <TabEdge layer={layer} to="first" />
    </div>,
    document.body,
  )
}

const tabbable =
  ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled, [tabindex="-1"], [data-edge])'

/** Tab goes on from the one end of the dialog at the other. */
function TabEdge({ layer, to }: { layer: RefObject<HTMLElement | null>; to: 'first' | 'last' }) {
  function goOn() {
    const controls = [...(layer.current?.querySelectorAll<HTMLElement>(tabbable) ?? [])]
    const reachable = controls.filter(control => control.checkVisibility())
    const next = reachable.at(to === 'first' ? 0 : -1) ?? layer.current?.querySelector<HTMLElement>('[role=dialog]')
    next?.focus()
  }
  // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard turns back here
  return <span data-edge tabIndex={0} aria-hidden className="fixed" onFocus={goOn} />
}
