import { useSyncExternalStore } from 'react'

const keyboard = () => (navigator as { virtualKeyboard?: EventTarget & { boundingRect: DOMRect } }).virtualKeyboard

function followKeyboard(changed: () => void) {
  keyboard()?.addEventListener('geometrychange', changed)
  return () => keyboard()?.removeEventListener('geometrychange', changed)
}

/** How much of the window the tablet's keyboard covers. */
export const keyboardHeight = () => keyboard()?.boundingRect.height ?? 0

/** The same for what can't follow it by its style alone. */
export const useKeyboardHeight = () => useSyncExternalStore(followKeyboard, keyboardHeight)
