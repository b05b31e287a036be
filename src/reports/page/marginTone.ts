/*
 * Grades a margin in percent: -1 is 'err', 0 and 9.9 are 'warn', 10 is 'ok'.
 */
import type { OvTone } from '../../ui/tokens'

export function marginTone(percent: number): OvTone {
  if (percent < 0) return 'err'
  return percent < 10 ? 'warn' : 'ok'
}
