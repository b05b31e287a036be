import type { LucideIcon } from 'lucide-react'
import { create } from 'zustand'
import type { OvTone } from './tokens'

interface SnackOptions {
  /** Red instead of green. */
  error?: boolean
  /** Another colour than those two. */
  tone?: OvTone
  seconds?: number
  icon?: LucideIcon
  /** The next one about the same takes its place: in quick turn, only the last is of interest. */
  about?: string
}

export interface SnackData {
  key: number
  message: string
  tone: OvTone
  seconds: number
  icon?: LucideIcon
  about: string
}

export const snackQueue = create<SnackData[]>(() => [])

let lastKey = 0

/** A coloured bar at the foot of the page that says how an action ended: once, however often that is said again. */
export function showAppSnack(message: string, options: SnackOptions = {}): void {
  const { error, tone = error ? 'err' : 'ok', seconds = 4, icon, about = message } = options
  const snack: SnackData = { key: ++lastKey, message, tone, seconds, icon, about }
  snackQueue.setState(snacks => [...snacks.filter(other => other.about !== about), snack], true)
}
