import { create } from 'zustand'
import type { OvTone } from './tokens'

interface SnackOptions {
  /** Red instead of green. */
  error?: boolean
  /** Another colour than those two. */
  tone?: OvTone
  seconds?: number
}

export interface SnackData {
  key: number
  message: string
  tone: OvTone
  seconds: number
}

export const snackQueue = create<SnackData[]>(() => [])

let lastKey = 0

/** A coloured bar at the foot of the page that says how an action ended: once, however often that is said again. */
export function showAppSnack(message: string, { error, tone = error ? 'err' : 'ok', seconds = 4 }: SnackOptions = {}) {
  const snack: SnackData = { key: ++lastKey, message, tone, seconds }
  snackQueue.setState(snacks => [...snacks.filter(other => other.message !== message), snack], true)
}
