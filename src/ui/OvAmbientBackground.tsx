/*
 * Paints a page's backdrop from constants: three radial glows on one layer and five rounded
 * squares above it. The root ignores the pointer, is hidden from screen readers and clips whatever
 * reaches past its edge. `ambientColors` is exported, so a change to it shows in its importers as
 * well as in the squares.
 */
import clsx from 'clsx'
import type { CSSProperties } from 'react'
import { themedColor } from './tokens'

/**
 * The last two hex digits are opacity: 99 is 153 of 255, or 60%, and 73 is 115 of 255, or 45%.
 */
export const ambientColors = {
  green: themedColor('#8fe3bf99', '#00794c73'),
  orange: themedColor('#fdba7499', '#c2410c73'),
  blue: themedColor('#7dd3fc99', '#0369a173'),
  mint: themedColor('#c5eedb99', '#12a56b73'),
}

/** Radii are shares of the shorter side. */
const glows = [
  `radial-gradient(90cqmin at 75% 100%, ${themedColor('#f973161f', '#f973161a')}, transparent)`,
  'radial-gradient(90cqmin at 100% 0%, #0ea5e924, transparent)',
  `radial-gradient(110cqmin at 0% 0%, ${themedColor('#12a56b33', '#12a56b4d')}, transparent)`,
].join()

/**
 * Offsets are pixels from the named edges, and a negative one pushes the square out of view: at
 * `left: -60` a width of 210 shows 150. Only widths are given, as `aspect-square` derives the
 * height.
 */
const squares: CSSProperties[] = [
  { width: 210, left: -60, top: 70, background: ambientColors.green },
  { width: 160, left: 110, bottom: -60, background: ambientColors.orange },
  { width: 210, top: -90, right: 250, background: ambientColors.blue },
  { width: 250, top: 360, right: -70, background: ambientColors.mint },
  { width: 170, right: 150, bottom: -90, background: ambientColors.green },
]

/** The decor behind a whole page; it fills the positioned element that holds it. Blurred, it is what glass lets through. */
export function OvAmbientBackground({ blurred }: { blurred?: boolean }) {
  // The root is the size container that `cqmin` in the glows is measured against, which is why
  // they are painted on a child: an element's own container units look to an ancestor. In a box of
  // 1200 by 800, 90cqmin is a radius of 720px.
  return (
    <div
      aria-hidden
      className={clsx(
        'pointer-events-none absolute inset-0 overflow-hidden bg-page @container-size',
        blurred && 'saturate-170',
      )}
    >
      <div className="absolute inset-0" style={{ background: glows }} />
      {squares.map((square, index) => (
        <div
          key={index}
          className={clsx('absolute aspect-square rounded-[26%]', blurred && 'blur-[20px]')}
          style={square}
        />
      ))}
    </div>
  )
}
