/*
 * Shows a short state or category as a pill, with an icon or a dot before the label. A `hue` takes
 * precedence over `tone`: it colours the dot alone and turns ground and text neutral. The caller's
 * `style` is spread last and can replace either colour.
 */
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Icon } from './Icon'
import { OvDot } from './OvDot'
import { hueAccentColor, type OvHue, type OvTone, toneBackgroundColor, toneColorPair } from './tokens'

type Props = Omit<ComponentProps<'span'>, 'children'> & {
  /** Names the state with a word: the colour only reinforces it. */
  label: string
  tone?: OvTone
  /** Makes it a category chip: neutral, with a dot in the hue. */
  hue?: OvHue
  icon?: LucideIcon
  /**
   * Shown unless set to false, and an `icon` takes its place.
   */
  dot?: boolean
  large?: boolean
  /**
   * Reaches only the dot, so it has no effect on a chip with an icon.
   */
  pulse?: boolean
  raised?: boolean
}

export function OvChip({
  label,
  tone = 'neutral',
  hue,
  icon,
  dot = true,
  large,
  pulse,
  raised,
  className,
  style,
  ...rest
}: Props) {
  const dotColor = hue ? hueAccentColor(hue) : toneColorPair(tone)
  // `raised` replaces the ground alone; the text keeps the colour of its tone.
  const ground = raised ? 'var(--surface)' : toneBackgroundColor(hue ? 'neutral' : tone)
  return (
    <span
      {...rest}
      className={clsx(
        'inline-flex max-w-full shrink-0 items-center rounded-full font-semibold whitespace-nowrap tabular-nums',
        large ? 'h-7 px-3 text-[12px]' : 'h-5.5 px-[9px] text-[11.5px]',
        large && !icon ? 'gap-2' : 'gap-1.5',
        raised && 'shadow-raised',
        className,
      )}
      style={{ background: ground, color: toneColorPair(hue ? 'neutral' : tone), ...style }}
    >
      {icon ? (
        <Icon icon={icon} size={13} />
      ) : (
        dot && <OvDot color={dotColor} size={large || hue ? 8 : 6} pulse={pulse} />
      )}
      <span className="min-w-0 truncate">{label}</span>
    </span>
  )
}
