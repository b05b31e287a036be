/*
 * Draws a row of tabs above one panel, on top of Base UI, which handles focus and keys. The
 * selection belongs to the caller: a tab reports its value through `onChange`, and the new
 * `selected` then moves the indicator. The single panel carries the selected value itself, so the
 * caller passes the content of that tab alone.
 */
import { Tabs } from '@base-ui/react/tabs'
import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from './Icon'

/**
 * The text form of `value` is the React key, so no two tabs may share it: 1 and '1' would clash.
 * The test id is spread on the tab.
 */
type OvTab<T> = { value: T; label: string; icon?: LucideIcon; 'data-testid'?: string }

type Props<T> = {
  tabs: OvTab<T>[]
  selected: T
  /**
   * Called as soon as the arrow keys reach a tab, not on a press alone, because of
   * `activateOnFocus`.
   */
  onChange: (value: T) => void
  /** Accessible name of the row of tabs. */
  label: string
  /** Content of the selected tab; takes the rest of the height. */
  children: ReactNode
  className?: string
}

export function OvTabs<T>({ tabs, selected, onChange, label, children, className }: Props<T>) {
  return (
    <Tabs.Root value={selected} onValueChange={onChange} className={clsx('flex min-h-0 flex-col', className)}>
      <Tabs.List
        aria-label={label}
        activateOnFocus
        className="relative flex shrink-0 overflow-x-auto border-b border-card [scrollbar-width:none]"
      >
        {tabs.map(({ value, label, icon, ...rest }) => (
          <Tabs.Tab
            key={String(value)}
            {...rest}
            value={value}
            className="flex h-button shrink-0 items-center gap-2 px-4 text-[14px] font-medium whitespace-nowrap text-secondary hover:text-strong data-active:font-semibold data-active:text-brand-ink"
          >
            {icon && <Icon icon={icon} />}
            {label}
          </Tabs.Tab>
        ))}
        <Tabs.Indicator className="absolute bottom-0 left-(--active-tab-left) h-[3px] w-(--active-tab-width) rounded-t-[3px] bg-brand-ink transition-[left,width] duration-150" />
      </Tabs.List>
      <Tabs.Panel value={selected} className="min-h-0 flex-1">
        {children}
      </Tabs.Panel>
    </Tabs.Root>
  )
}
