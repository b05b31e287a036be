import { Menu } from '@base-ui/react/menu'
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import { Fragment, type ReactElement } from 'react'
import { Icon } from './Icon'
import { popupClass, popupItemClass } from './popup'

type OvMenuEntry = {
  label: string
  /** Without an action the entry is disabled. */
  action?: () => void
  icon?: LucideIcon
  danger?: boolean
  /** Stands apart from those above, so that nobody hits it by mistake. */
  apart?: boolean
  'data-testid'?: string
}

type Props = {
  entries: OvMenuEntry[]
  /** The `OvIconButton` or `OvButton` that opens the menu; it needs no action of its own. */
  trigger: ReactElement
}

export function OvMenu({ entries, trigger }: Props) {
  return (
    <Menu.Root>
      <Menu.Trigger render={trigger} />
      <Menu.Portal>
        <Menu.Positioner align="end" sideOffset={4} collisionPadding={8}>
          <Menu.Popup className={clsx(popupClass, 'min-w-45')}>
            {entries.map(({ label, action, icon, danger, apart, ...rest }) => (
              <Fragment key={label}>
                {apart && <Menu.Separator className="mx-2 my-1 border-t border-card" />}
                <Menu.Item
                  {...rest}
                  disabled={!action}
                  // Once the menu is closed and its trigger focused again, so that a dialog gives the focus back to it.
                  onClick={() => setTimeout(() => action?.())}
                  className={clsx(popupItemClass, danger && 'not-data-disabled:text-error-text')}
                >
                  {icon && <Icon icon={icon} className={clsx(!danger && 'text-secondary')} />}
                  {label}
                </Menu.Item>
              </Fragment>
            ))}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  )
}
