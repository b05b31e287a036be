/*
 * Draws the row that the setting tiles are built on: icon, texts, something at the end and room
 * for more below the texts. With an action the whole row is a button; without one it is a plain
 * container, in which a tile can place its own control. The icon takes its hue from the context
 * around the row.
 */
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useContext } from 'react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import type { OvTone } from '../../ui/tokens'
import { SettingsHueScope } from './SettingsHueScope'

export interface SettingsRowProps {
  icon: LucideIcon
  title: ReactNode
  subtitle?: string
  tone?: OvTone
  'data-testid'?: string
}

interface Props extends SettingsRowProps {
  trailing?: ReactNode
  /** Runs on a press anywhere on the row. */
  action?: () => void
  /**
   * Has an effect only together with an action, since a div can't be disabled.
   */
  disabled?: boolean
  /** Stands under the row, as wide as its texts. */
  children?: ReactNode
}

export function SettingsRow({ icon, title, subtitle, tone, trailing, action, disabled, children, ...rest }: Props) {
  // A button must not contain another control, so the tiles with a switch or slider pass no
  // action.
  const Row = action ? 'button' : 'div'
  return (
    <Row
      {...(action && { type: 'button', onClick: action, disabled })}
      {...rest}
      className={clsx(
        'group relative flex min-h-8 w-full items-center gap-3 px-4 py-2.5 text-left first:rounded-t-[19px] last:rounded-b-[19px] touch:min-h-11 touch:py-3',
        'before:absolute before:top-0 before:right-0 before:left-16 before:h-px before:bg-card first:before:hidden focus-visible:before:hidden',
        action && 'enabled:hover:bg-surface-hovered enabled:active:bg-fill',
      )}
    >
      <OvIconBadge
        icon={icon}
        hue={useContext(SettingsHueScope)}
        tone={tone}
        size={36}
        className="group-disabled:opacity-55"
      />
      <span className="min-w-0 flex-1">
        <span className="block body-14.5 font-semibold text-strong group-disabled:text-muted">{title}</span>
        {subtitle && <span className="block body-13 leading-[1.35] text-muted">{subtitle}</span>}
        {children}
      </span>
      {trailing}
    </Row>
  )
}
