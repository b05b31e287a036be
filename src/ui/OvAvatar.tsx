/*
 * Draws a person's initials on a rounded square whose side and type size both follow from `size`:
 * 40 gives letters of 14.8px. It is hidden from screen readers, so the name has to be readable
 * beside it.
 */
import clsx from 'clsx'
import { initials } from '../common/initials'
import { type OvHue, paletteColor, toneColor } from './tokens'

type Props = {
  name: string
  size: number
  hue?: OvHue
  selected?: boolean
  disabled?: boolean
  className?: string
}

export function OvAvatar({ name, size, hue = 'rose', selected, disabled, className }: Props) {
  // Inline colours would beat the classes, so they are left out when `disabled` or `selected`
  // brings its own; `disabled` wins when both are set.
  const colors = disabled || selected ? undefined : { background: toneColor(hue), color: paletteColor(hue) }
  return (
    <span
      aria-hidden
      className={clsx(
        'inline-flex shrink-0 items-center justify-center rounded-[35%] leading-none font-extrabold',
        disabled
          ? 'bg-fill text-muted'
          : selected &&
              'bg-(--hue-rose-solid) text-white shadow-[0_6px_16px_-6px_color-mix(in_srgb,var(--hue-rose-solid)_40%,transparent)]',
        className,
      )}
      style={{ width: size, height: size, fontSize: size * 0.37, ...colors }}
    >
      {initials(name)}
    </span>
  )
}
