import type { Dialog } from '@base-ui/react'
import { useEffect, useRef, useState } from 'react'

/** Newest last. Dialogs opened one upon another are not nested, so this alone tells which one Escape closes. */
const openModals: object[] = []

/**
 * For a dialog or sheet that is open while it is mounted: Escape, a press outside and the tablet's back gesture close
 * the topmost one, and the control that had the focus gets it back. Gives the change handler of its root.
 */
export function useModal(onClose?: () => void) {
  const self = useRef({}).current
  const close = useRef(onClose)
  const [opener] = useState(() => document.activeElement)
  useEffect(() => {
    close.current = onClose
  })

  useEffect(() => {
    openModals.push(self)
    const stopWatching = watchBackGesture(() => close.current?.())
    return () => {
      openModals.splice(openModals.indexOf(self), 1)
      stopWatching()
      // Focus that went elsewhere meanwhile stays there.
      if (document.activeElement === document.body) (opener as HTMLElement).focus({ preventScroll: true })
    }
  }, [self, opener])

  return (_open: boolean, change: Dialog.Root.ChangeEventDetails) => {
    if (openModals.at(-1) !== self || change.event.defaultPrevented) change.cancel()
    else close.current?.()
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
