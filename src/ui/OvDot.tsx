/*
 * Draws a plain round dot, or hands colour and size on to `OvPulseDot` when it should pulse.
 */
import { OvPulseDot } from './OvPulseDot'

/** Marks a state with its colour. */
export function OvDot({ color, size, pulse }: { color: string; size: number; pulse?: boolean }) {
  if (pulse) return <OvPulseDot color={color} size={size} />
  return <span className="shrink-0 rounded-full" style={{ width: size, height: size, background: color }} />
}
