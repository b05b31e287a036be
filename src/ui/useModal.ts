import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { create } from 'zustand'
import { successorOf } from './successorOf'

/** What each covers the window with, newest last. Escape closes the last one alone. */
export const openModals = create<HTMLElement[]>(() => [])

/** What had the focus before the first of those that are open. */
let focusedOnPage: Element | null = null

/**
 * How every dialog and sheet behaves that is open while it is mounted: Escape and the tablet's back gesture close the
 * topmost one, whatever lies under it is hidden from screen readers, and the control that had the focus gets it back.
 */
export function useModal(layer: RefObject<HTMLElement | null>, onClose?: () => void): void {
  const [giveFocusBack] = useState(keepFocused)
  const close = useRef(onClose)
  useEffect(() => {
    close.current = onClose
  })

  useLayoutEffect(() => {
    const self = layer.current as HTMLElement
    openModals.setState(modals => [...modals, self], true)
    // A field that asked for it keeps the focus; none is given it unasked, since that would open the tablet's keyboard.
    const dialog = self.querySelector<HTMLElement>('[role=dialog]')
    if (!dialog?.contains(document.activeElement)) dialog?.focus({ preventScroll: true })
    return () => {
      openModals.setState(modals => modals.filter(other => other !== self), true)
      // Another dialog may be on its way, and takes the focus itself.
      queueMicrotask(giveFocusBack)
    }
  }, [layer, giveFocusBack])

  useEffect(() => {
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented || openModals.getState().at(-1) !== layer.current) return
      event.preventDefault()
      close.current?.()
    }
    window.addEventListener('keydown', closeOnEscape)
    const stopWatching = watchBackGesture(() => close.current?.())
    return () => {
      window.removeEventListener('keydown', closeOnEscape)
      stopWatching()
    }
  }, [layer])
}

openModals.subscribe((modals, before) => {
  const page = document.getElementById('root')
  const covered = [page, ...modals].slice(0, -1)
  for (const layer of [page, ...before, ...modals]) {
    if (covered.includes(layer)) layer?.setAttribute('aria-hidden', 'true')
    else layer?.removeAttribute('aria-hidden')
  }
})

/** The browser itself may take the keyboard below the dialog, once the control that had it has gone or is locked. */
export function keepFocusOnTop({ target, relatedTarget: before }: FocusEvent): void {
  const modals = openModals.getState()
  const top = modals.at(-1)
  const covered = [document.getElementById('root'), ...modals.slice(0, -1)]
  if (!top || !covered.some(layer => layer?.contains(target as Element))) return
  // A page that comes below the dialog, which it outlasts, has a field to begin with.
  if (covered[0]?.contains(target as Element) && (target as Element).matches('input')) focusedOnPage = target as Element
  const place = top.contains(before as Element | null) ? before : top.querySelector('[role=dialog]')
  if (place instanceof HTMLElement) place.focus({ preventScroll: true })
}

/** Notes what has the focus, and gives the function that gives it back. */
function keepFocused(): () => void {
  const { activeElement: opener } = document
  if (openModals.getState().length === 0) focusedOnPage = opener
  const successor = opener instanceof HTMLElement && opener !== document.body ? successorOf(opener) : undefined
  return () => {
    // Focus that went elsewhere meanwhile stays there.
    if (document.activeElement !== document.body) return
    // One dialog may have followed another, whose control has gone with it.
    const isThere = (control: Element | null) => control instanceof HTMLElement && control.isConnected
    const returnedTo = [opener, focusedOnPage].find(isThere) ?? successor?.()
    if (returnedTo instanceof HTMLElement && returnedTo !== document.body) returnedTo.focus({ preventScroll: true })
  }
}

function watchBackGesture(onBack: () => void): () => void {
  if (!('CloseWatcher' in window)) return () => {}
  let watcher: CloseWatcher
  const watch = () => {
    watcher = new CloseWatcher()
    // A watcher serves once, and the dialog may have refused to close.
    watcher.onclose = () => {
      onBack()
      watch()
    }
  }
  watch()
  return () => watcher.destroy()
}
