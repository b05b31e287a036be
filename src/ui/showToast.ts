import { create } from 'zustand'
import type { OvTone } from './tokens'

interface ToastOptions {
  /** Second line. */
  detail?: string
  tone?: OvTone
  /** A button such as "Annuler"; the toast then stays a little longer. */
  actionLabel?: string
  action?: () => void
}

export interface ToastData extends ToastOptions {
  /** Two toasts with the same words are two toasts. */
  key: number
  message: string
  tone: OvTone
}

const mostToasts = 3
let lastKey = 0

/** Oldest first. Every change is a new list. */
export const toastQueue = create<ToastData[]>(() => [])

/** How high the bars at the bottom of the window stand; the toasts keep clear of them. */
export const toastBottomInset = create(() => 0)

/** How wide the panel at the right of the window is; the toasts stand beside it. */
export const toastRightInset = create(() => 0)

/** A short message above the page that goes away by itself. Can be called from anywhere. */
export function showToast(message: string, options: ToastOptions = {}): void {
  showChangingToast(message, options)
}

/** The same, with the way to change what it says and offers while it is there. */
export function showChangingToast(message: string, options: ToastOptions): (changes: ToastOptions) => void {
  const key = ++lastKey
  toastQueue.setState(
    toasts => [...toasts, { tone: 'info' as const, ...options, message, key }].slice(-mostToasts),
    true,
  )
  return changes =>
    toastQueue.setState(toasts => toasts.map(toast => (toast.key === key ? { ...toast, ...changes } : toast)), true)
}
