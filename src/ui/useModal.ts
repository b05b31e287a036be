import { type RefObject, useEffect, useRef, useState } from 'react'
import { create } from 'zustand'

/** Newest last. Dialogs opened one upon another are not nested, so this alone tells which one Escape closes. */
export const openModals = create<object[]>(() => [])

/** What had the focus before the first of those that are open. */
let focusedOnPage: Element | null = null

/**
 * How every dialog and sheet behaves that is open while it is mounted: Escape, a press outside and the tablet's back
 * gesture close the topmost one, and the control that had the focus gets it back. Gives the change handler of its root.
 */
export function useModal(onClose?: () => void) {
  const self = useRef({}).current
  const [opener] = useState(focusedNow)
  const close = useRef(onClose)
  useEffect(() => {
    close.current = onClose
  })

  useEffect(() => {
    openModals.setState(modals => [...modals, self], true)
    const stopWatching = watchBackGesture(() => close.current?.())
    return () => {
      openModals.setState(modals => modals.filter(other => other !== self), true)
      stopWatching()
      // Another dialog may be on its way, and takes the focus itself.
      queueMicrotask(() => giveFocusBack(opener))
    }
  }, [self, opener])

  return (_open: boolean, change: { event: Event; cancel: () => void }) => {
    if (openModals.getState().at(-1) !== self || change.event.defaultPrevented) change.cancel()
    else close.current?.()
  }
}

function giveFocusBack(opener: Element | null): void {
  // Focus that went elsewhere meanwhile stays there.
  if (document.activeElement !== document.body) return
  // One dialog may have followed another, whose control has gone with it.
  const returnedTo = opener?.isConnected ? opener : focusedOnPage
  if (returnedTo instanceof HTMLElement && returnedTo !== document.body) returnedTo.focus({ preventScroll: true })
}

function focusedNow(): Element | null {
  const { activeElement } = document
  if (openModals.getState().length === 0) focusedOnPage = activeElement
  return activeElement
}

/**
 * Where the focus goes when a dialog opens. A field that asked for it keeps it; none is given it unasked, since that
 * would open the tablet's keyboard.
 */
export const initialFocus = (popup: RefObject<HTMLElement | null>) => () =>
  popup.current?.contains(document.activeElement) ? false : popup.current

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
