import { setTimeout as pause } from 'node:timers/promises'

let lastTry: Promise<unknown> = Promise.resolve()

/**
 * One password or PIN at a time, from whatever page, and the next half a second after a wrong one: all the PINs there
 * are would take a week. Other calls go on meanwhile. A wrong one gives nothing or throws.
 */
export function tryCode<T>(check: () => T): Promise<T> {
  const result = lastTry.then(check)
  lastTry = result.catch(() => undefined).then(found => found === undefined && pause(500, undefined, { ref: false }))
  return result
}
