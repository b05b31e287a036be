import clsx from 'clsx'
import { Check, type LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Icon } from './Icon'
import { OvKeyHint } from './OvKeyHint'
import { hueAccentColor, type OvHue } from './tokens'

type Props = Omit<ComponentProps<'button'>, 'children' | 'disabled'> & {
  label: string
  icon: LucideIcon
  selected: boolean
  /** Without an action the tile is disabled. */
  action?: () => void
  /** A ground of its own for the icon, such as the colour of a payment service; else the solid colour of the hue. */
  iconGround?: string
  /** Colour of the icon on a ground of its own. */
  iconColor?: string
  hue?: OvHue
  shortcut?: string
  subtitle?: string
}

/** A large choice, such as a payment method. */
export function OvChoiceTile({
  label,
  icon,
  selected,
  action,
  iconGround,
  iconColor,
  hue = 'officine',
  shortcut,
  subtitle,
  className,
  ...rest
}: Props) {
  return (
    <button
      type="button"
      {...rest}
      aria-pressed={selected}
      disabled={!action}
      onClick={action}
      className={clsx(
        'relative flex min-h-21.5 w-full min-w-0 flex-col items-start rounded-[16px] border-[1.5px] bg-surface p-[11px] text-left touch:min-h-24 disabled:opacity-50',
        selected
          ? 'border-brand outline-offset-3 ring-3 ring-press'
          : 'border-control enabled:hover:border-control-hovered',
        className,
      )}
    >
      <span
        className="flex size-8.5 items-center justify-center rounded-[11px]"
        style={{ background: iconGround ?? hueAccentColor(hue), color: (iconGround && iconColor) || '#ffffff' }}
      >
        <Icon icon={icon} size={18} />
      </span>
      <span className="mt-2.5 w-full text-[12.5px] leading-[1.2] font-semibold break-words">{label}</span>
      {subtitle && <span className="mt-0.5 text-[11.5px] font-semibold text-ok-ink">{subtitle}</span>}
      <span className="absolute top-[9px] right-[9px] flex">
        {selected ? (
          <span className="flex size-5 items-center justify-center rounded-full bg-brand text-white">
            <Icon icon={Check} size={13} />
          </span>
        ) : (
          shortcut && <OvKeyHint text={shortcut} />
        )}
      </span>
    </button>
  )
}
