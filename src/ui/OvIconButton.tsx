/*
 * Draws a square button that shows nothing but an icon, so the label has to supply its accessible
 * name and its tooltip. Other button props pass through, but the label, the disabled state and the
 * click handler are set after them and can't be overridden that way.
 */
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Icon } from './Icon'
import './tooltip'

type Props = Omit<ComponentProps<'button'>, 'children' | 'color'> & {
  icon: LucideIcon
  /** Tooltip and accessible name. */
  label: string
  /** Without an action the button is disabled. */
  action?: () => void
  compact?: boolean
  bordered?: boolean
  color?: string
}

export function OvIconButton({
  icon,
  label,
  action,
  compact,
  bordered,
  color,
  onClick,
  disabled,
  className,
  ...rest
}: Props) {
  // Either handler is enough to enable it, and `disabled` wins over both.
  const enabled = !disabled && Boolean(action ?? onClick)
  return (
    <button
      type="button"
      {...rest}
      aria-label={label}
      data-tooltip={label}
      disabled={!enabled}
      onClick={event => {
        // With both handlers given, both run: `onClick` first, with the event, then `action`
        // without it.
        onClick?.(event)
        action?.()
      }}
      className={clsx(
        'inline-flex shrink-0 items-center justify-center text-secondary hover:text-strong disabled:text-disabled',
        'touch:size-11 touch:rounded-[13px]',
        compact ? 'size-8 rounded-[10px]' : 'size-10 rounded-[12px]',
        bordered
          ? 'border border-control bg-surface enabled:hover:bg-surface-hovered enabled:active:bg-surface-hovered'
          : 'enabled:hover:bg-wash enabled:active:bg-wash',
        className,
      )}
      style={enabled && color ? { color, ...rest.style } : rest.style}
    >
      <Icon icon={icon} size={compact ? 16 : 18} />
    </button>
  )
}
