/*
 * Draws a labelled button from two lookup tables, one for the look of each variant and one for the
 * measures of each size. Whether it is enabled follows from there being something to run, while
 * `busy` is a separate state that keeps it enabled but deaf to presses. Remaining props go to the
 * native button before the computed ones, so a caller can change `type` but not override the
 * computed `disabled`.
 */
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { Icon } from './Icon'
import { OvKeyHint } from './OvKeyHint'
import { OvSpinner } from './OvSpinner'

export type OvButtonVariant = 'primary' | 'secondary' | 'ghost' | 'danger' | 'dangerGhost'
type OvButtonSize = 'small' | 'medium' | 'large' | 'xl'

/**
 * The two ghost variants have no ground at rest, so their hover and press colours are bound to
 * `enabled:`; otherwise a disabled button would light up under the pointer.
 */
const variants: Record<OvButtonVariant, string> = {
  primary: 'bg-brand text-white hover:bg-brand-hovered active:bg-brand-pressed enabled:shadow-glow disabled:bg-fill',
  secondary:
    'border border-control bg-surface text-strong hover:border-control-hovered hover:bg-surface-hovered active:bg-fill disabled:border-transparent disabled:bg-fill',
  ghost: 'text-brand-ink enabled:hover:bg-brand-tint enabled:active:bg-brand-tint-pressed',
  danger: 'bg-error text-white hover:bg-[#b91c1c] active:bg-[#b91c1c] enabled:shadow-glow-danger disabled:bg-fill',
  dangerGhost: 'text-err-ink enabled:hover:bg-err-tint enabled:active:bg-err-tint',
}

/**
 * `icon` is a number of pixels because it is passed to `Icon` as a prop. It does not grow under
 * `touch:` as the text and padding do.
 */
const sizes: Record<OvButtonSize, { className: string; icon: number }> = {
  small: {
    className:
      'h-button-small min-w-button-small rounded-[10px] px-2.5 text-[13px] touch:rounded-[12px] touch:px-3.5 touch:text-[14px]',
    icon: 16,
  },
  medium: {
    className: 'h-button min-w-button rounded-control px-4 text-[14px] touch:px-5 touch:text-[15px]',
    icon: 18,
  },
  large: {
    className:
      'h-button-large min-w-button-large rounded-[14px] px-5 text-[15px] touch:rounded-[16px] touch:px-6 touch:text-[16px]',
    icon: 18,
  },
  xl: {
    className:
      'h-button-xl min-w-button-xl rounded-[16px] px-5 text-[16px] touch:rounded-[18px] touch:px-6 touch:text-[17px]',
    icon: 20,
  },
}

type Props = Omit<ComponentProps<'button'>, 'children'> & {
  /**
   * Also the only text of the button, since `children` is not accepted. It is cut to one line, or
   * to two with `expand`.
   */
  label: string
  /** Without an action the button is disabled. */
  action?: () => void
  icon?: LucideIcon
  variant?: OvButtonVariant
  size?: OvButtonSize
  /** Shows a spinner in place of the icon and ignores presses. */
  busy?: boolean
  /** The key shown after the label, such as "F4" or "Échap". The screen itself listens to it. */
  shortcut?: string
  /** An `OvCountBadge`. */
  count?: ReactNode
  /** Takes the full width offered. */
  expand?: boolean
  autofocus?: boolean
}

export function OvButton({
  label,
  action,
  icon,
  variant = 'primary',
  size = 'medium',
  busy = false,
  shortcut,
  count,
  expand,
  autofocus,
  onClick,
  disabled,
  className,
  ...rest
}: Props) {
  // Either handler is enough to enable the button, but an explicit `disabled` wins over both.
  const enabled = !disabled && Boolean(action ?? onClick)
  // The spinner is drawn two pixels smaller than the icon it replaces: 16 for a medium button,
  // whose icon is 18.
  const iconSize = sizes[size].icon
  return (
    <button
      type="button"
      {...rest}
      disabled={!enabled}
      aria-busy={busy || undefined}
      // biome-ignore lint/a11y/noAutofocus: the first control of a dialog takes the focus
      autoFocus={autofocus}
      onClick={event => {
        // `pointer-events-none` holds off only the pointer. A busy button can still have the
        // focus, so Enter or Space gets here and has to be stopped.
        if (busy) return
        // Given both, `onClick` runs first and with the event; `action` follows without it,
        // whatever `onClick` did to the event.
        onClick?.(event)
        action?.()
      }}
      className={clsx(
        'inline-flex max-w-full shrink-0 items-center justify-center gap-2 font-semibold disabled:text-disabled',
        variants[variant],
        sizes[size].className,
        expand ? 'w-full leading-tight' : 'whitespace-nowrap',
        busy && 'pointer-events-none',
        className,
      )}
    >
      {busy ? <OvSpinner size={iconSize - 2} /> : icon && <Icon icon={icon} size={iconSize} />}
      <span className={clsx('min-w-0', expand ? 'line-clamp-2 text-balance' : 'truncate')}>{label}</span>
      {count}
      {shortcut && <OvKeyHint text={shortcut} onDark={enabled && (variant === 'primary' || variant === 'danger')} />}
    </button>
  )
}
